import type { AnkiCard } from "../../core/db/AnkiCard";
import { fieldSeparator } from "../../core/db/AnkiNote";
import { type AnkiNotetype, StockKind } from "../../core/db/AnkiNotetype";
import { AnkiNotetypeRepository } from "../../core/db/AnkiNotetypeRepository";
import type { CollectionReader } from "../../core/db/AppDatabase";
import { splitTags } from "../../core/db/batchOperations";
import { buildStockNotetypes, stockNotetypeForKind } from "../../core/db/buildStockNotetypes";
import { DeckRepository } from "../../core/db/DeckRepository";
import type { CardId, DeckId, NoteId, NotetypeId } from "../../core/db/ids";
import {
  isBasicTypeAnswer,
  isChoice,
  isCloze,
  isImageOcclusion,
  isOptionalReversed,
  isReversed,
} from "../../core/db/notetypeKinds";
import { availableNotetypes } from "./availableNotetypes";
import { type CardModeChoice, type CreateCardState, emptyCardState } from "./CreateCardState";
import { emptyOptions, looksLikeChoice, parseChoiceOptions, readChoiceAnswer } from "./choiceOptions";
import { fieldLayout } from "./fieldLayout";

/** A card or note to edit; without one, where and how a new one begins. */
export interface CreateCardParams {
  readonly cardId?: CardId;
  readonly noteId?: NoteId;
  readonly deckId?: DeckId;
  readonly notetypeId?: NotetypeId;
}

/** What the editor shows when it opens. */
export async function loadInitial(
  reader: CollectionReader,
  params: CreateCardParams,
): Promise<CreateCardState> {
  const [decks, notetypes, stored] = await Promise.all([
    DeckRepository.getAllDecks(reader),
    AnkiNotetypeRepository.getAllNotetypes(reader),
    readNote(reader, params),
  ]);
  const deckId = params.deckId ?? stored?.deckId;
  const selectedDeck = decks.find((deck) => deck.id === deckId) ?? decks[0];
  const available = availableNotetypes(notetypes, selectedDeck?.id);
  const common = { ...emptyCardState, decks, selectedDeck, availableNotetypes: available };

  if (!stored) {
    const wanted = notetypes.find((notetype) => notetype.id === params.notetypeId) ?? available[0];
    return { ...common, selectedNotetype: wanted, ...(wanted && modesOf(wanted)) };
  }
  const { noteId, texts, tags, hasReverseCard } = stored;
  const notetype = notetypeOf(stored, notetypes);
  return {
    ...common,
    cardId: params.cardId,
    noteId,
    tags,
    hasReverseCard,
    selectedNotetype: notetype,
    ...(notetype ? { ...modesOf(notetype), ...fieldsOf(texts, notetype) } : fieldsWithoutType(texts)),
  };
}

interface StoredNote {
  noteId: NoteId;
  notetypeId: NotetypeId;
  /** Of the card that was asked for, or the note's first. */
  deckId?: DeckId;
  texts: readonly string[];
  tags: readonly string[];
  hasReverseCard: boolean;
}

async function readNote(
  reader: CollectionReader,
  { cardId, noteId }: CreateCardParams,
): Promise<StoredNote | undefined> {
  const [note] = await reader.runSelect<{ id: NoteId; mid: NotetypeId; flds: string; tags: string }>(
    "SELECT id, mid, flds, tags FROM notes WHERE id = coalesce((SELECT nid FROM cards WHERE id = ?), ?)",
    [cardId ?? null, noteId ?? null],
  );
  if (!note) return undefined;
  const cards = await reader.runSelect<Pick<AnkiCard, "id" | "did" | "ord">>(
    "SELECT id, did, ord FROM cards WHERE nid = ? ORDER BY ord, id",
    [note.id],
  );
  return {
    noteId: note.id,
    notetypeId: note.mid,
    deckId: (cards.find((card) => card.id === cardId) ?? cards[0])?.did,
    texts: note.flds.split(fieldSeparator),
    tags: splitTags(note.tags),
    hasReverseCard: cards.some((card) => card.ord === 1),
  };
}

/**
 * A note stays with its own type, whatever else would fit: to save it under another drops texts and cards. Only a
 * choice question that was written as a plain note becomes one, where nothing of it can get lost.
 */
function notetypeOf(
  { notetypeId, texts }: StoredNote,
  notetypes: readonly AnkiNotetype[],
): AnkiNotetype | undefined {
  const own = [...notetypes, ...buildStockNotetypes()].find((notetype) => notetype.id === notetypeId);
  if (!own || isChoice(own) || own.tmpls.length > 1 || !looksLikeChoice(texts[1], texts[2])) return own;
  const choice = notetypes.find(isChoice) ?? stockNotetypeForKind(StockKind.choice);
  const isLossless = texts.slice(choice.flds.length).every((text) => text.trim() === "");
  return isLossless ? choice : own;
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
  const options = parseChoiceOptions(textOf("options"));
  return {
    frontText: textOf("front"),
    backText: textOf("back"),
    noteText: textOf("note"),
    ...(layout.includes("addReverse") && { addReverse: textOf("addReverse").trim() !== "" }),
    ...(layout.includes("options") && {
      choiceOptions: options.length > 0 ? options : emptyOptions,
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
