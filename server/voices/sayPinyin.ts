const tones: Readonly<Record<string, number>> = { "\u0304": 1, "\u0301": 2, "\u030c": 3, "\u0300": 4 };

/** Before a vowel, an n or g belongs to the next syllable: "fangan" is "fan" and "gan". */
const syllable = new RegExp(
  "(?:[zcs]h|[bpmfdtnlgkhjqxrzcsyw])?(?:" +
    "(?:iang|iong|uang|[aeio]ng|ian|uan|van|[aeiuv]n|er)(?![aeiouv])|" +
    "iao|uai|[aeu]i|ao|ou|iu|ie|[uv]e|[iu]a|uo|[aeiouv])",
  "y",
);

/** Converts a word to tone numbers, as eSpeak expects them: "ni3hao3". `undefined` if it is no pinyin. */
function sayWord(word: string): string | undefined {
  let letters = "";
  const toneAt = new Map<number, number>();
  for (const character of word.toLowerCase().normalize("NFD").replaceAll("u\u0308", "v")) {
    const tone = tones[character];
    if (tone) toneAt.set(letters.length - 1, tone);
    else letters += character;
  }
  let numbered = "";
  syllable.lastIndex = 0;
  while (syllable.lastIndex < letters.length) {
    const start = syllable.lastIndex;
    const found = syllable.exec(letters)?.[0];
    if (!found) return undefined;
    const tone = [...found].map((_, index) => toneAt.get(start + index)).find(Boolean);
    numbered += found + (tone ?? 5);
  }
  return numbered;
}

/**
 * Converts pinyin to tone numbers for eSpeak. Returns `undefined` for other texts. Pinyin is recognized by
 * its tone marks: some exist nowhere else, and among Chinese characters the others count as well.
 */
export function sayPinyin(text: string, isAmongChinese: boolean): string | undefined {
  const marks = isAmongChinese ? /[\u0304\u0301\u030c\u0300]/ : /[aeiou]\u0308?[\u0304\u030c]/;
  if (!marks.test(text.toLowerCase().normalize("NFD"))) return undefined;
  let isPinyin = true;
  const numbered = text.replace(/[\p{L}\p{M}]+/gu, (word) => {
    const numberedWord = sayWord(word);
    isPinyin &&= numberedWord !== undefined;
    return numberedWord ?? "";
  });
  return isPinyin ? numbered : undefined;
}
