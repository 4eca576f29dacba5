import type { AnkiCard } from "../../core/db/AnkiCard";
import { fieldSeparator } from "../../core/db/AnkiNote";
import { type AnkiNotetype, StockKind } from "../../core/db/AnkiNotetype";
import { AnkiNotetypeRepository } from "../../core/db/AnkiNotetypeRepository";
import { DeckRepository } from "../../core/db/DeckRepository";
import type { CollectionReader } from "../../core/db/engine/AppDatabase";
import type { NoteId, NotetypeId } from "../../core/db/ids";
import {
  isBasic,
  isBasicTypeAnswer,
  isChoice,
  isCloze,
  isImageOcclusion,
  isOptionalReversed,
  isReversed,
} from "../../core/db/notetypeKinds";
import { buildStockNotetypes } from "../../core/db/setup/buildStockNotetypes";
import { splitTags } from "../../core/db/tags";
import { availableNotetypes } from "./availableNotetypes";
import { type CardModeChoice, type CreateCardState, emptyCardState } from "./CreateCardState";
import { emptyOptions, looksLikeChoice, parseChoiceOptions, readChoiceAnswer } from "./choiceOptions";
import { fieldLayout } from "./fieldLayout";
import type { CreateCardParams } from "./pages";

/** What the editor shows when it opens. */
export async function loadInitial(
  reader: CollectionReader,
  params: CreateCardParams,
): Promise<CreateCardState> {
  const [decks, notetypes, { note, deckId, hasReverseCard }] = await Promise.all([
    DeckRepository.getAllDecks(reader),
    AnkiNotetypeRepository.getAllNotetypes(reader),
    readNote(reader, params),
  ]);
  const selectedDeck = decks.find((deck) => deck.id === (params.deckId ?? deckId)) ?? decks[0];
  const available = availableNotetypes(notetypes, selectedDeck?.id);
  const common = { ...emptyCardState, decks, selectedDeck, availableNotetypes: available };

  if (!note) {
    const wanted = notetypes.find((notetype) => notetype.id === params.notetypeId) ?? available[0];
    return { ...common, selectedNotetype: wanted, ...(wanted && modesOf(wanted)) };
  }
  const notetype = notetypeOf(note, notetypes);
  return {
    ...common,
    cardId: params.cardId,
    noteId: note.id,
    tags: splitTags(note.tags),
    hasReverseCard,
    selectedNotetype: notetype,
    ...(notetype
      ? { ...modesOf(notetype), ...fieldsOf(note.texts, notetype) }
      : fieldsWithoutType(note.texts)),
  };
}

interface StoredNote {
  id: NoteId;
  mid: NotetypeId;
  tags: string;
  texts: readonly string[];
}

async function readNote(reader: CollectionReader, { cardId, noteId }: CreateCardParams) {
  // The card that was asked for comes first: its deck counts. It may have lost its note.
  const cards = await reader.runSelect<Pick<AnkiCard, "nid" | "did" | "ord">>(
    `SELECT nid, did, ord FROM cards WHERE nid = coalesce((SELECT nid FROM cards WHERE id = ?1), ?2)
     ORDER BY id = ?1 DESC, ord, id`,
    [cardId ?? null, noteId ?? null],
  );
  const [row] = await reader.runSelect<{ id: NoteId; mid: NotetypeId; flds: string; tags: string }>(
    "SELECT id, mid, flds, tags FROM notes WHERE id = ?",
    [cards[0]?.nid ?? noteId ?? null],
  );
  const note: StoredNote | undefined = row && { ...row, texts: row.flds.split(fieldSeparator) };
  return { note, deckId: cards[0]?.did, hasReverseCard: cards.some((card) => card.ord === 1) };
}

/**
 * A note stays with its own type, whatever else would fit: to save it under another drops texts and cards. Only a
 * choice question that was written as a built-in plain note becomes one.
 */
function notetypeOf(
  { mid, texts }: StoredNote,
  notetypes: readonly AnkiNotetype[],
): AnkiNotetype | undefined {
  const known = [...notetypes, ...buildStockNotetypes()];
  const own = known.find((notetype) => notetype.id === mid);
  if (!own?.preventDeletion || !isBasic(own) || !looksLikeChoice(texts[1], texts[2])) return own;
  return known.find(
    (notetype) => notetype.preventDeletion && notetype.originalStockKind === StockKind.choice,
  );
}

function modesOf(
  notetype: AnkiNotetype,
): Pick<CreateCardState, "cardMode" | "occlusionType" | "clozeTypeAnswer"> {
  return {
    cardMode: cardModeOf(notetype),
    occlusionType: isImageOcclusion(notetype) ? "image" : "text",
    clozeTypeAnswer:
      isCloze(notetype) &&
      (notetype.originalStockKind === StockKind.typeToCompare ||
        (notetype.tmpls[0]?.qfmt.includes("type:cloze:") ?? false)),
  };
}

function cardModeOf(notetype: AnkiNotetype): CardModeChoice {
  if (isOptionalReversed(notetype)) return "optionalReversed";
  if (isChoice(notetype)) return "basic";
  if (isBasicTypeAnswer(notetype)) return "typeAnswer";
  return isReversed(notetype) ? "reversed" : "basic";
}

function fieldsOf(texts: readonly string[], notetype: AnkiNotetype): Partial<CreateCardState> {
  const layout = fieldLayout(notetype);
  const textOf = (role: (typeof layout)[number]) => texts[layout.indexOf(role)] ?? "";
  const written = parseChoiceOptions(textOf("options"));
  const options = written.length > 0 ? written : emptyOptions;
  return {
    frontText: textOf("front"),
    backText: textOf("back"),
    noteText: textOf("note"),
    ...(layout.includes("addReverse") && { addReverse: textOf("addReverse").trim() !== "" }),
    ...(layout.includes("options") && {
      choiceOptions: options,
      choiceAnswer: texts.length > 2 ? readChoiceAnswer(options, textOf("answer")) : "A",
      choiceExplanation: textOf("explanation"),
    }),
    extraFieldValues: fieldsFrom(texts, layout.length),
  };
}

const fieldsWithoutType = (texts: readonly string[]): Partial<CreateCardState> => ({
  frontText: texts[0] ?? "",
  backText: texts[1] ?? "",
  extraFieldValues: fieldsFrom(texts, 2),
});

const fieldsFrom = (texts: readonly string[], first: number) =>
  Object.fromEntries(texts.slice(first).map((text, index) => [first + index, text]));
