import type { AppDatabase, CollectionReader } from "../../core/db/engine/AppDatabase";
import { inSeconds } from "../../core/db/engine/inSeconds";
import { pauses } from "../../core/db/engine/pauses";
import { forgetMedia } from "../../core/db/storedMedia";
import { decodePercent } from "../../core/text/decodePercent";
import { unescapeHtml } from "./merge/renameMedia";

/**
 * After notes were deleted: packs of which no text names a file any more go from the list of media, and may be deleted. No
 * list says who names a file, so all texts are gone through. What is in doubt stays: a picture too many harms less than one
 * too few. Meanwhile the learner studies and writes. What is aborted begins anew at the next start.
 *
 * @param packs The names of the files in each.
 */
export async function forgetUnusedMedia(
  collection: AppDatabase,
  packs: Iterable<readonly string[]>,
  signal: AbortSignal,
): Promise<ReadonlySet<readonly string[]>> {
  const begun = inSeconds(Date.now());
  const pause = pauses(signal, { everyMs: 20 });
  const unused = new Map<readonly string[], ReadonlySet<string>>();
  const endings = new Set<string>();
  let longest = 0;
  for (const names of packs) {
    if (!names.every((name) => ending.test(name))) continue;
    unused.set(names, tailsOf(names));
    for (const name of names) {
      endings.add(ending.exec(name)![0].toLowerCase());
      longest = Math.max(longest, name.length);
    }
    await pause();
  }
  const names = { endings: new RegExp([...endings].join("|").replaceAll(".", "\\."), "gi"), longest };

  function readNote({ flds }: { flds: string }) {
    for (const name of namesIn(flds, names))
      for (const [pack, tails] of unused) if (tails.has(name)) unused.delete(pack);
  }

  /** A look may name only the end of a file, as in `{{Word}}.mp3` or `word + ".mp3"`. */
  async function readLooks(reader: CollectionReader) {
    if (unused.size === 0) return;
    for (const { text } of await reader.runSelect<{ text: string }>(looks))
      for (const end of new Set(namesIn(text, names)))
        for (const [pack, tails] of unused)
          if ([...tails].some((tail) => tail.endsWith(end))) unused.delete(pack);
  }

  await readLooks(collection);
  let last = Number.MIN_SAFE_INTEGER;
  while (unused.size > 0) {
    const notes = await collection.runSelect<{ id: number; flds: string }>(
      "SELECT id, flds FROM notes WHERE id > ? ORDER BY id LIMIT 100",
      [last],
    );
    if (notes.length === 0) break;
    last = notes.at(-1)!.id;
    notes.forEach(readNote);
    await pause();
  }
  await collection.runInDatabaseTransaction(async (transaction) => {
    const written = "SELECT flds FROM notes WHERE mod >= ?";
    if (unused.size > 0) (await transaction.runSelect<{ flds: string }>(written, [begun])).forEach(readNote);
    await readLooks(transaction);
    await forgetMedia(transaction, [...unused.keys()].flat(), begun);
  });
  return new Set(unused.keys());
}

const looks = `SELECT CAST(config AS TEXT) AS text FROM notetypes UNION ALL SELECT CAST(config AS TEXT) FROM templates
  UNION ALL SELECT concat_ws(' ', qfmt, afmt, css, orig_qfmt, orig_afmt, orig_css) FROM template_beautify_configs`;

const ending = /\.[a-z0-9]{1,8}$/i;

/**
 * Names, and what is left of them without their first words or letters: a template may put these before the text of a
 * field.
 */
function tailsOf(names: readonly string[]): ReadonlySet<string> {
  const tails = new Set<string>();
  for (const name of names) {
    const plain = name.normalize();
    tails.add(plain);
    for (const { 0: start, index } of plain.matchAll(/[^\p{L}\p{N}]+|\p{L}(?=\p{N})/gu))
      tails.add(plain.slice(index + start.length));
  }
  return tails;
}

/** So many signs may stand for one: `%E7%8C%AB`, or `&Eacute;`. */
const longestSign = 9;

const beforeNames = new Set(" \t\n\r\xa0\"'`=:(/\\[,;>}\x1f");

/** All that may be the name of a file in a text, from each sign that can stand before one. */
function* namesIn(text: string, { endings, longest }: { endings: RegExp; longest: number }) {
  for (const { 0: found, index } of text.matchAll(endings)) {
    const end = index + found.length;
    for (const spelling of spellingsOf(text.slice(Math.max(0, end - longest * longestSign), end))) {
      const first = Math.max(0, spelling.length - longest);
      for (let start = spelling.length - found.length; start >= first; start -= 1)
        if (start === 0 || beforeNames.has(spelling[start - 1]!)) yield spelling.slice(start);
    }
  }
}

function spellingsOf(written: string): Iterable<string> {
  const plain = written.includes("&") ? unescapeHtml(written) : written;
  const decoded = plain.includes("%") ? plain.replace(/(?:%[0-9a-f]{2})+/gi, decodePercent) : plain;
  return new Set([written, plain, decoded].map((spelling) => spelling.normalize()));
}
