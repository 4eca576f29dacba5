/** Whoever writes with these also uses the letters of others. Japanese comes first: it has Chinese characters, too. */
const ownScripts = ["Hira", "Kana", "Hang", "Hani"];
const alphabets = ["Latn", "Cyrl", "Grek", "Arab", "Hebr", "Deva", "Thai"];

const lettersOf = new Map(
  [...ownScripts, ...alphabets].map((script) => [script, new RegExp(`\\p{Script=${script}}`, "gu")]),
);

/** The language that a text is most likely in, by its letters; none where it has no letters. */
export function languageOfText(text: string): string | undefined {
  const count = (script: string) => text.match(lettersOf.get(script)!)?.length ?? 0;
  const script =
    ownScripts.find(count) ??
    alphabets.reduce((most, other) => (count(other) > count(most) ? other : most), "Latn");
  return count(script) > 0 ? new Intl.Locale(`und-${script}`).maximize().language : undefined;
}
