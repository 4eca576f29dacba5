import type { AnkiDeck } from "../../core/db/AnkiDeck";
import type { AnkiNotetype } from "../../core/db/AnkiNotetype";
import type { CardId, NoteId } from "../../core/db/ids";
import { type ChoiceOption, emptyOptions } from "./choiceOptions";

export type CardModeChoice = "basic" | "reversed" | "optionalReversed" | "typeAnswer";

/** What the blanks of a card are cut out of. */
export type OcclusionType = "text" | "image";

/** A note as the editor holds it. Without a card and note id it is a new one. */
export interface CreateCardState {
  readonly cardId?: CardId;
  readonly noteId?: NoteId;
  readonly decks: readonly AnkiDeck[];
  readonly selectedDeck?: AnkiDeck;
  readonly availableNotetypes: readonly AnkiNotetype[];
  /**
   * None for a note whose type is missing or unreadable: it can only be saved once the learner has chosen another,
   * because any guess would drop texts and cards.
   */
  readonly selectedNotetype?: AnkiNotetype;
  readonly frontText: string;
  readonly backText: string;
  readonly noteText: string;
  readonly tags: readonly string[];
  readonly cardMode: CardModeChoice;
  readonly occlusionType: OcclusionType;
  /** The answers of the blanks are typed and compared. */
  readonly clozeTypeAnswer: boolean;
  readonly addReverse: boolean;
  /** The note already has a card for its second side. */
  readonly hasReverseCard: boolean;
  readonly choiceOptions: readonly ChoiceOption[];
  /** "A,C" */
  readonly choiceAnswer: string;
  readonly choiceExplanation: string;
  /** By position in the note. */
  readonly extraFieldValues: Readonly<Record<number, string>>;
}

export const emptyCardState: CreateCardState = {
  decks: [],
  availableNotetypes: [],
  frontText: "",
  backText: "",
  noteText: "",
  tags: [],
  cardMode: "basic",
  occlusionType: "text",
  clozeTypeAnswer: false,
  addReverse: true,
  hasReverseCard: false,
  choiceOptions: emptyOptions,
  choiceAnswer: "A",
  choiceExplanation: "",
  extraFieldValues: {},
};
