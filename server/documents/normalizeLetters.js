/** Pairs of a radical and the character that looks like it. Unicode normalization covers only 母 and 龟. */
const radicals =
  "⺒巳⺠民⻁虎⻄西⻅见⻆角⻉贝⻋车⻓长⻔门⻘青⻙韦⻚页⻛风⻜飞⻝食⻢马⻣骨⻤鬼⻥鱼⻦鸟⻧卤⻨麦⻩黄⻪黾⻬齐⻮齿⻰龙⻑長⻫斉⻭歯⻯竜⻲亀";
const letterOf = new Map(radicals.match(/../g).map(([radical, letter]) => [radical, letter]));

/** The characters of the font "Symbol". Formulas from Word keep its codes, from \uf020 and \uf0a0 on. */
const symbols = [
  ..." !∀#∃%&∋()∗+,−./0123456789:;<=>?≅ΑΒΧΔΕΦΓΗΙϑΚΛΜΝΟΠΘΡΣΤΥςΩΞΨΖ[∴]⊥_‾αβχδεφγηιϕκλμνοπθρστυϖωξψζ{|}∼",
  ..." ".repeat(33),
  ..."€ϒ′≤⁄∞ƒ♣♦♥♠↔←↑→↓°±″≥×∝∂•÷≠≡≈…⏐⎯↵ℵℑℜ℘⊗⊕∅∩∪⊃⊇⊄⊂⊆∈∉∠∇®©™∏√⋅¬∧∨⇔⇐⇑⇒⇓◊〈®©™∑(  [  {    〉∫⌠ ⌡)  ]  }  ",
];
/** The ligatures fi and fl of many fonts, and the upper parts of tall brackets. Other parts are dropped. */
const others = {
  "\uf001": "fi",
  "\uf002": "fl",
  "\uf8eb": "(",
  "\uf8ee": "[",
  "\uf8f1": "{",
  "\uf8f6": ")",
  "\uf8f9": "]",
  "\uf8fc": "}",
};

/**
 * Normalizes letters. Some PDF files contain the radical ⼦ instead of the character 子, `fi` as one letter, or
 * the positional forms of Arabic letters. In others, bullets and formulas have the codes of a symbol font.
 */
export const normalizeLetters = (text) =>
  text
    .replace(
      /[\u2e80-\u2fdf\uf900-\ufdff\ufe70-\ufefc]/g,
      (letter) => letterOf.get(letter) ?? letter.normalize("NFKC"),
    )
    .replace(/^[\uf0a0-\uf0ff](?=\s+\p{L}{2})/u, "•")
    .replace(/[\uf020-\uf0ff]/g, (sign) => symbols[sign.charCodeAt(0) - 0xf020] ?? "")
    .replace(/[\uf001\uf002\uf8e5-\uf8fe]/g, (part) => others[part] ?? "");
