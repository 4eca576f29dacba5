import { fieldSeparator } from "../../src/core/db/AnkiNote";
import { Refusal as Unusable } from "../../src/core/db/engine/DatabaseError";
import type { AnkiNotetype } from "../../src/core/db/notetypes/AnkiNotetype";
import { openInMemory as openEmpty } from "../../src/core/db/setup/openTestCollection";
import { apiCodes } from "../../src/core/net/contract/endpoint";
import type { DeckContent } from "../../src/core/net/contract/market";
import { decodePercent } from "../../src/core/text/decodePercent";
import { decodeEntities } from "../../src/core/text/html";
import { openPackage } from "../../src/features/import/read/openPackage";
import { openInMemory } from "../../src/features/import/read/packageDatabase";
import { readMediaFile } from "../../src/features/import/read/readPackageLayout";
import { safeId } from "../../src/features/import/read/safeId";
import { memoryMediaStore } from "../../src/platform/MediaStore";
import { Refusal } from "../core/Refusal";
import { type DeckQuestion, makeQuestions } from "./makeQuestions";

/** How many cards learners can try before they install a deck. */
const previewLength = 40;
/** Questions are made from this many notes at most, because a deck can be very large. */
const maxQuestionNotes = 3000;

export interface PackageContent {
  readonly name?: string;
  readonly cardCount: number;
  readonly preview: DeckContent;
  /** The media files that the cards of the preview use. */
  readonly media: ReadonlyMap<string, Uint8Array>;
  readonly questions: readonly DeckQuestion[];
}

/** Reads a deck package with the app's import code. Throws a `Refusal` if it cannot be read. */
export async function readPackage(file: Blob): Promise<PackageContent> {
  const empty = await openEmpty();
  const opened = await openPackage(
    { file },
    {
      media: memoryMediaStore(),
      openDatabase: openInMemory,
      freeSpace: async () => Number.POSITIVE_INFINITY,
      now: Date.now,
    },
    {
      read: async (action) => action(empty),
      write: async (action) => action(empty),
      report: () => {},
      signal: new AbortController().signal,
    },
  ).catch((error) => {
    throw error instanceof Unusable ? new Refusal(apiCodes.badRequest, error.text) : error;
  });
  try {
    const { archive, layout, database, collection, names } = opened;
    const rows = database.connection.rows<{
      note: number | bigint;
      card: number | bigint;
      mid: number | bigint;
      ord: number;
      flds: string;
      tags: string;
    }>(
      `SELECT notes.id AS note, cards.id AS card, mid, ord, CAST(flds AS TEXT) AS flds, CAST(tags AS TEXT) AS tags
       FROM cards JOIN notes ON notes.id = nid ORDER BY notes.id, ord LIMIT ?`,
      [previewLength],
    );
    const used = new Set(rows.map(({ mid }) => safeId(mid)));
    const notetypes = collection.notetypes.filter(({ id }) => used.has(id));
    const written = decodeEntities(
      [
        ...rows.map(({ flds }) => flds),
        ...notetypes.flatMap(({ css, tmpls }) => [css, ...tmpls.flatMap(({ qfmt, afmt }) => [qfmt, afmt])]),
      ].join("\n"),
    );
    // Fields may contain file names in percent-encoding, or with accents in another Unicode normal form.
    const texts = (written + written.replace(/(?:%[\da-f]{2})+/gi, decodePercent)).normalize("NFC");
    const media = new Map<string, Uint8Array>();
    for (const file of layout.media) {
      const name = file.name.normalize("NFC");
      if (!texts.includes(name)) continue;
      // Skips damaged files, as an import does.
      const content = await readMediaFile(archive, layout, file).catch(() => undefined);
      if (content) media.set(name, content);
    }
    const notes = database.connection.rows<{ guid: unknown; mid: number | bigint; flds: string }>(
      `SELECT guid, mid, CAST(flds AS TEXT) AS flds FROM notes ORDER BY id LIMIT ?`,
      [maxQuestionNotes],
    );
    const notetypesById = new Map(collection.notetypes.map((notetype) => [Number(notetype.id), notetype]));
    return {
      questions: makeQuestions(
        notes.flatMap(({ guid, mid, flds }) => {
          const notetype = notetypesById.get(Number(safeId(mid)));
          return notetype ? [{ guid: String(guid), notetype, fields: flds.split(fieldSeparator) }] : [];
        }),
        Math.random,
      ),
      name: names[0],
      cardCount: collection.cardCount,
      preview: {
        total: rows.length,
        notetypes: notetypes.map(previewNotetype),
        items: rows.map(({ note, card, mid, ord, flds, tags }) => ({
          note_id: safeId(note),
          card_id: safeId(card),
          notetype_id: safeId(mid),
          card_ord: ord,
          flds: flds.split(fieldSeparator),
          tags,
        })),
      },
      media,
    };
  } finally {
    await opened.database.close();
    empty.close();
  }
}

function previewNotetype({
  id,
  type,
  originalStockKind,
  name,
  css,
  latexPre,
  latexPost,
  flds,
  tmpls,
}: AnkiNotetype) {
  return {
    ...{ id, type, originalStockKind, name, css, latexPre, latexPost },
    fields: flds.map(({ ord, name }) => ({ ord, name })),
    templates: tmpls.map(({ ord, name, qfmt, afmt, bqfmt, bafmt, originalStockKind }) => ({
      ...{ ord, name, qfmt, afmt, bqfmt, bafmt, originalStockKind },
    })),
  };
}
