/** Each radical is followed by the letter that looks like it, the Japanese ones last. `normalize` knows only those of 母 and 龟. */
const radicals =
  "⺒巳⺠民⻁虎⻄西⻅见⻆角⻉贝⻋车⻓长⻔门⻘青⻙韦⻚页⻛风⻜飞⻝食⻢马⻣骨⻤鬼⻥鱼⻦鸟⻧卤⻨麦⻩黄⻪黾⻬齐⻮齿⻰龙⻑長⻫斉⻭歯⻯竜⻲亀";
const letterOf = new Map(radicals.match(/../g).map(([radical, letter]) => [radical, letter]));

/** The signs of the font "Symbol", whose numbers formulas out of Word keep, from \uf020 and \uf0a0 on. */
const symbols = [
  ..." !∀#∃%&∋()∗+,−./0123456789:;<=>?≅ΑΒΧΔΕΦΓΗΙϑΚΛΜΝΟΠΘΡΣΤΥςΩΞΨΖ[∴]⊥_‾αβχδεφγηιϕκλμνοπθρστυϖωξψζ{|}∼",
  ..." ".repeat(33),
  ..."€ϒ′≤⁄∞ƒ♣♦♥♠↔←↑→↓°±″≥×∝∂•÷≠≡≈…⏐⎯↵ℵℑℜ℘⊗⊕∅∩∪⊃⊇⊄⊂⊆∈∉∠∇®©™∏√⋅¬∧∨⇔⇐⇑⇒⇓◊〈®©™∑(  [  {    〉∫⌠ ⌡)  ]  }  ",
];
/** The letters fi and fl of many fonts, and the upper ends of tall brackets, whose other parts say nothing more. */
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
 * Some files call 子 by the number of the radical that looks like it, and write fi as one letter, or Arabic as it is drawn.
 * Others keep the numbers that bullets and formulas have in their own fonts.
 */
export const withUsualLetters = (text) =>
  text
    .replace(
      /[\u2e80-\u2fdf\uf900-\ufdff\ufe70-\ufefc]/g,
      (letter) => letterOf.get(letter) ?? letter.normalize("NFKC"),
    )
    .replace(/^[\uf0a0-\uf0ff](?=\s+\p{L}{2})/u, "•")
    .replace(/[\uf020-\uf0ff]/g, (sign) => symbols[sign.charCodeAt(0) - 0xf020] ?? "")
    .replace(/[\uf001\uf002\uf8e5-\uf8fe]/g, (part) => others[part] ?? "");
