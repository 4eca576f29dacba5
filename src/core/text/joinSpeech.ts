/** Letters that stand beside each other without a blank: Chinese and Japanese. Korean has blanks. */
const tight = String.raw`\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}ー々`;
const endsTight = new RegExp(String.raw`[${tight}\s（《“‘「『【([{，。、！？；：…”’」』】）》]$`, "u");
const beginsTight = new RegExp(
  String.raw`^[${tight}\s,.!?;:%)\]}，。、！？；：…”’」』】）》（《“‘「『【]`,
  "u",
);

/** What was said first, and what was said then, as one would write it. */
export function joinSpeech(before: string, after: string): string {
  if (!before || !after) return before + after;
  return endsTight.test(before) || beginsTight.test(after) ? before + after : `${before} ${after}`;
}
