/** Scripts without spaces between words: Chinese and Japanese. Korean has spaces. */
const tight = String.raw`\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}ー々`;
const endsTight = new RegExp(String.raw`[${tight}\s（《“‘「『【([{，。、！？；：…”’」』】）》]$`, "u");
const beginsTight = new RegExp(
  String.raw`^[${tight}\s,.!?;:%)\]}，。、！？；：…”’」』】）》（《“‘「『【]`,
  "u",
);

/** Joins two dictated texts, with a space between them if the language needs one. */
export function joinSpeech(before: string, after: string): string {
  if (!before || !after) return before + after;
  return endsTight.test(before) || beginsTight.test(after) ? before + after : `${before} ${after}`;
}
