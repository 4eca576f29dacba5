import type { AnkiCard } from "../../core/db/AnkiCard";
import { type AnkiNote, fieldSeparator } from "../../core/db/AnkiNote";
import type { DeckConfig } from "../../core/db/DeckConfig";
import { DeckRepository } from "../../core/db/DeckRepository";
import type { CollectionReader } from "../../core/db/engine/AppDatabase";
import { type CardId, type DeckConfigId, defaultDeckConfigId } from "../../core/db/ids";
import { type AnkiNotetype, type AnkiTemplate, StockKind } from "../../core/db/notetypes/AnkiNotetype";
import { AnkiNotetypeRepository } from "../../core/db/notetypes/AnkiNotetypeRepository";
import { stockNotetypeForKind } from "../../core/db/setup/buildStockNotetypes";
import { scanClozeMarkers } from "../../core/text/cloze";
import { presetOfDeck } from "../schedule/decksToday";
import { type Looks, lookOf, readLooks, type TemplateLook } from "./templateLooks";

export interface DailyCardParts {
  readonly card: AnkiCard;
  readonly note: AnkiNote;
  readonly notetype: AnkiNotetype;
  /** The full name of the card's deck. */
  readonly deckName?: string;
  /** The options of the card's deck. `undefined` if they cannot be found, and then the defaults apply. */
  readonly options?: DeckConfig;
  /** Replaces the card's own template. */
  readonly override?: TemplateLook;
  /** Epoch milliseconds of the card's last entry in the review log. */
  readonly lastReview?: number;
  /** The typed answer or, for several blanks, a JSON object from blank index to text. */
  readonly typedAnswer?: string;
}

interface CardRow extends AnkiCard {
  preset: DeckConfigId | null;
  deckName: string | null;
  lastReview: number | null;
}

type NoteRow = Omit<AnkiNote, "flds"> & { flds: string };

/** Reads cards with everything needed to show them, in the order of the ids. Missing ones are left out. */
export async function readCardParts(
  reader: CollectionReader,
  cardIds: readonly CardId[],
): Promise<DailyCardParts[]> {
  const idsAsJson = [JSON.stringify(cardIds)];
  const [cardRows, noteRows, looks] = await Promise.all([
    reader.runSelect<CardRow>(
      `SELECT *, (SELECT max(id) FROM revlog WHERE cid = cards.id) AS lastReview,
         (SELECT ${presetOfDeck} FROM decks WHERE id = did) AS preset,
         (SELECT name FROM decks WHERE id = did) AS deckName
       FROM cards WHERE id IN (SELECT value FROM json_each(?))`,
      idsAsJson,
    ),
    reader.runSelect<NoteRow>(
      `SELECT * FROM notes
       WHERE id IN (SELECT nid FROM cards WHERE id IN (SELECT value FROM json_each(?)))`,
      idsAsJson,
    ),
    readLooks(reader),
  ]);
  const [notetypes, presets] = await Promise.all([
    readEach(
      noteRows.map((note) => note.mid),
      (id) => AnkiNotetypeRepository.getNotetypeById(reader, id),
    ),
    readEach(
      cardRows.map((card) => card.preset ?? defaultDeckConfigId),
      (id) => DeckRepository.readDeckConfig(reader, id),
    ),
  ]);
  // Reuses the rows as cards and notes. Copying several hundred would take longer than all the rest.
  const notes = new Map(
    noteRows.map((row): [number, AnkiNote] => [
      row.id,
      Object.assign(row, { flds: row.flds.split(fieldSeparator) }),
    ]),
  );
  const parts = new Map<CardId, DailyCardParts>();
  for (const card of cardRows) {
    const note = notes.get(card.nid);
    if (!note) continue;
    const notetype = notetypes.get(note.mid) ?? notetypeFor(note);
    parts.set(card.id, {
      card,
      note,
      notetype,
      deckName: card.deckName ?? undefined,
      options: presets.get(card.preset ?? defaultDeckConfigId),
      override: lookOfCard(looks, notetype, card.ord),
      lastReview: card.lastReview ?? undefined,
    });
  }
  return cardIds.flatMap((id) => parts.get(id) ?? []);
}

/** The notes of a session share a few note types and presets, so each is read once. */
async function readEach<Id, Found>(
  ids: readonly Id[],
  read: (id: Id) => Promise<Found | undefined>,
): Promise<Map<Id, Found | undefined>> {
  return new Map(await Promise.all([...new Set(ids)].map(async (id) => [id, await read(id)] as const)));
}

/** All cards of a cloze note share its first template. */
export function templateOf({ tmpls }: AnkiNotetype, ord: number): AnkiTemplate {
  return (
    tmpls.find((template) => template.ord === ord) ??
    tmpls[0] ??
    stockNotetypeForKind(StockKind.basic).tmpls[0]!
  );
}

/** Returns the look that replaces a card's template, if there is one. */
export function lookOfCard(looks: Looks, notetype: AnkiNotetype, ord: number): TemplateLook | undefined {
  const look = (ord: number) => lookOf(looks, { notetypeId: notetype.id, ord });
  return look(ord) ?? look(templateOf(notetype, ord).ord);
}

/** Returns a built-in note type if a note's own is missing or unreadable, so that it can still be shown. */
function notetypeFor({ flds }: AnkiNote): AnkiNotetype {
  const hasBlanks = flds.some((text) => scanClozeMarkers(text).length > 0);
  return stockNotetypeForKind(hasBlanks ? StockKind.cloze : StockKind.basic);
}
