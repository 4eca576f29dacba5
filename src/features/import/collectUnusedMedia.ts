import type { AppDatabase, CollectionReader } from "../../core/db/engine/AppDatabase";
import { createYieldPoint } from "../../core/db/engine/createYieldPoint";
import { inSeconds } from "../../core/db/engine/inSeconds";
import { deleteMediaRows } from "../../core/db/storedMedia";
import { decodePercent } from "../../core/text/decodePercent";
import { unescapeHtml } from "./merge/renameMedia";

/**
 * Garbage collection for media after notes were deleted. `packs` are the names of the files in each media
 * pack. If no text refers to any file of a pack, its files are removed from the media table, and the pack is
 * returned: it may be deleted. There is no index of references, so this searches all texts, with pauses in
 * which the app stays usable. In doubt, it keeps a pack, because a missing picture is worse than an unused
 * one. If aborted, it starts again at the next start of the app.
 */
export async function collectUnusedMedia(
  collection: AppDatabase,
  packs: Iterable<readonly string[]>,
  signal: AbortSignal,
): Promise<ReadonlySet<readonly string[]>> {
  const startTime = inSeconds(Date.now());
  const pause = createYieldPoint(signal, { everyMs: 20 });
  const unused = new Map<readonly string[], ReadonlySet<string>>();
  const endings = new Set<string>();
  let maxLength = 0;
  for (const names of packs) {
    if (!names.every((name) => ending.test(name))) continue;
    unused.set(names, tailsOf(names));
    for (const name of names) {
      endings.add(ending.exec(name)![0].toLowerCase());
      maxLength = Math.max(maxLength, name.length);
    }
    await pause();
  }
  const names = { endings: new RegExp([...endings].join("|").replaceAll(".", "\\."), "gi"), maxLength };

  function readNote({ flds }: { flds: string }) {
    for (const name of namesIn(flds, names))
      for (const [pack, tails] of unused) if (tails.has(name)) unused.delete(pack);
  }

  /** A template may contain only the end of a file's name, as in `{{Word}}.mp3` or `word + ".mp3"`. */
  async function readTemplates(reader: CollectionReader) {
    if (unused.size === 0) return;
    for (const { text } of await reader.runSelect<{ text: string }>(templates))
      for (const end of new Set(namesIn(text, names)))
        for (const [pack, tails] of unused)
          if ([...tails].some((tail) => tail.endsWith(end))) unused.delete(pack);
  }

  await readTemplates(collection);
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
    const changedNotes = "SELECT flds FROM notes WHERE mod >= ?";
    if (unused.size > 0)
      (await transaction.runSelect<{ flds: string }>(changedNotes, [startTime])).forEach(readNote);
    await readTemplates(transaction);
    await deleteMediaRows(transaction, [...unused.keys()].flat(), startTime);
  });
  return new Set(unused.keys());
}

const templates = `SELECT CAST(config AS TEXT) AS text FROM notetypes UNION ALL SELECT CAST(config AS TEXT) FROM templates
  UNION ALL SELECT concat_ws(' ', qfmt, afmt, css, orig_qfmt, orig_afmt, orig_css) FROM template_beautify_configs`;

const ending = /\.[a-z0-9]{1,8}$/i;

/** Returns the names, and their ends without the first words or letters, which a template may contain. */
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

/** The longest encodings of one character: `%E7%8C%AB`, or `&Eacute;`. */
const maxEncodedLength = 9;

const beforeNames = new Set(" \t\n\r\xa0\"'`=:(/\\[,;>}\x1f");

/** Yields all texts that may be file names. They start after a character that can precede a name. */
function* namesIn(text: string, { endings, maxLength }: { endings: RegExp; maxLength: number }) {
  for (const { 0: found, index } of text.matchAll(endings)) {
    const end = index + found.length;
    for (const spelling of spellingsOf(text.slice(Math.max(0, end - maxLength * maxEncodedLength), end))) {
      const first = Math.max(0, spelling.length - maxLength);
      for (let start = spelling.length - found.length; start >= first; start -= 1)
        if (start === 0 || beforeNames.has(spelling[start - 1]!)) yield spelling.slice(start);
    }
  }
}

function spellingsOf(source: string): Iterable<string> {
  const plain = source.includes("&") ? unescapeHtml(source) : source;
  const decoded = plain.includes("%") ? plain.replace(/(?:%[0-9a-f]{2})+/gi, decodePercent) : plain;
  return new Set([source, plain, decoded].map((spelling) => spelling.normalize()));
}
