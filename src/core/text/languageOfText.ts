/** These scripts decide, even among other letters. Japanese comes first, since it has Chinese characters. */
const ownScripts = ["Hira", "Kana", "Hang", "Hani"];
const alphabets = ["Latn", "Cyrl", "Grek", "Arab", "Hebr", "Deva", "Thai"];

const lettersOf = new Map(
  [...ownScripts, ...alphabets].map((script) => [script, new RegExp(`\\p{Script=${script}}`, "gu")]),
);

/** Guesses the language of a text from its letters. Returns `undefined` if it has none. */
export function languageOfText(text: string): string | undefined {
  const count = (script: string) => text.match(lettersOf.get(script)!)?.length ?? 0;
  const script =
    ownScripts.find(count) ??
    alphabets.reduce((most, other) => (count(other) > count(most) ? other : most), "Latn");
  return count(script) > 0 ? new Intl.Locale(`und-${script}`).maximize().language : undefined;
}
