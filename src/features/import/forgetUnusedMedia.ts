import type { AppDatabase } from "../../core/db/engine/AppDatabase";
import { forgetMedia } from "../../core/db/storedMedia";
import { decodePercent, unescapeHtml } from "./renameMedia";

/**
 * After notes were deleted: packs of which no text names a file any more go from the list of media. No list says who
 * names a file, so all texts are gone through. What is in doubt stays: a picture too many harms less than one too few.
 *
 * @param packs The names of the files in each.
 */
export async function forgetUnusedMedia(collection: AppDatabase, packs: readonly (readonly string[])[]) {
  const unused = new Map(
    packs.filter((names) => names.every((name) => endingOf(name))).map((names) => [names, tailsOf(names)]),
  );
  const endings = new Set([...unused.keys()].flat().map((name) => endingOf(name)));
  const longest = Math.max(0, ...[...unused.keys()].flat().map((name) => name.length));

  function read(text: string) {
    for (const spelling of spellingsOf(text))
      for (const name of namesIn(spelling, { endings, longest }))
        for (const [names, tails] of unused) if (tails.has(name)) unused.delete(names);
  }

  const looks = await collection.runSelect<{ text: string }>(
    `SELECT CAST(config AS TEXT) AS text FROM notetypes UNION ALL SELECT CAST(config AS TEXT) FROM templates
     UNION ALL SELECT qfmt || ' ' || afmt || ' ' || css FROM template_beautify_configs`,
  );
  for (const { text } of looks) {
    if (putsNamesTogether(text, endings)) unused.clear();
    read(text);
  }
  let last = -1;
  while (unused.size > 0) {
    const notes = await collection.runSelect<{ id: number; flds: string }>(
      "SELECT id, flds FROM notes WHERE id > ? ORDER BY id LIMIT 500",
      [last],
    );
    if (notes.length === 0) break;
    last = notes.at(-1)!.id;
    for (const { flds } of notes) read(flds);
  }
  await collection.runInDatabaseTransaction((transaction) =>
    forgetMedia(transaction, [...unused.keys()].flat()),
  );
}

const ending = /\.[\p{L}\p{N}]{1,8}(?![\p{L}\p{N}])/gu;
const endingOf = (name: string) => /\.[\p{L}\p{N}]{1,8}$/u.exec(name)?.[0].toLowerCase();

/** Names, and what is left of them without their first words: a template may put these before the text of a field. */
function tailsOf(names: readonly string[]): ReadonlySet<string> {
  return new Set(
    names.flatMap((name) => {
      const plain = name.normalize();
      return [
        plain,
        ...[...plain.matchAll(/[^\p{L}\p{N}]+/gu)].map((sign) => plain.slice(sign.index + sign[0].length)),
      ];
    }),
  );
}

function spellingsOf(text: string): Iterable<string> {
  const plain = unescapeHtml(text);
  const decoded = plain.replace(/(?:%[0-9a-f]{2})+/gi, decodePercent);
  return new Set([text, plain, decoded].map((spelling) => spelling.normalize()));
}

/** All that may be the name of a file in a text, from each sign that can stand before one. */
function* namesIn(
  text: string,
  { endings, longest }: { endings: ReadonlySet<string | undefined>; longest: number },
) {
  for (const { 0: found, index } of text.matchAll(ending)) {
    if (!endings.has(found.toLowerCase())) continue;
    const end = index + found.length;
    for (let start = index - 1; start >= Math.max(0, end - longest); start -= 1)
      if (start === 0 || /[\s"'`=:(/\\[,;>\x1f]/.test(text[start - 1]!)) yield text.slice(start, end);
  }
}

/** As in `{{Word}}.mp3`, or `word + ".mp3"`. Then no text holds the whole name. */
function putsNamesTogether(look: string, endings: ReadonlySet<string | undefined>): boolean {
  return [...look.matchAll(ending)].some(
    ({ 0: found, index }) => endings.has(found.toLowerCase()) && /["'`}\s+]/.test(look[index - 1] ?? ""),
  );
}
