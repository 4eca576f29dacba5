import type { AnkiDeck } from "../../../core/db/AnkiDeck";
import type { NoteContent } from "../../../core/db/notes/noteWrites";
import { type AnkiNotetype, StockKind } from "../../../core/db/notetypes/AnkiNotetype";
import { noteLayout } from "../../../core/db/notetypes/noteLayout";
import { buildStockNotetypes, stockNotetypeForKind } from "../../../core/db/setup/buildStockNotetypes";
import type { CreateCardState } from "../../editor/CreateCardState";
import { readChoiceAnswer, readOptions, writeOptions } from "../../editor/choiceOptions";
import { type CardProblem, fieldsToStore, findProblem } from "../../editor/saveCard";
import type { AiCardDraft } from "./AiCardDraft";
import { placeTexts } from "./placeTexts";

interface DraftNote extends NoteContent {
  /** Why it cannot be saved as it is. */
  readonly problem?: CardProblem;
}

/** The note type that a draft is of. One of an unknown type becomes a question with its answer. */
function notetypeOfDraft({ notetypeId }: AiCardDraft, notetypes: readonly AnkiNotetype[]): AnkiNotetype {
  const isWanted = ({ id }: AnkiNotetype) => id === notetypeId;
  return (
    notetypes.find(isWanted) ?? buildStockNotetypes().find(isWanted) ?? stockNotetypeForKind(StockKind.basic)
  );
}

/** What a draft becomes in the collection: the same as if the learner had typed it. */
export function draftNote(
  draft: AiCardDraft,
  { notetypes, deck }: { notetypes: readonly AnkiNotetype[]; deck: Pick<AnkiDeck, "id" | "name"> },
): DraftNote {
  const notetype = notetypeOfDraft(draft, notetypes);
  const state: CreateCardState = {
    selectedDeck: deck,
    hasChosenDeck: true,
    selectedNotetype: notetype,
    fields: withLabels(placeTexts(notetype, draft.fields), notetype),
    tags: draft.tags,
  };
  return { notetype, fields: fieldsToStore(state), tags: draft.tags, problem: findProblem(state) };
}

/** Cards know the options of a question by their letters. */
function withLabels(fields: readonly string[], notetype: AnkiNotetype): readonly string[] {
  const { editor, positions } = noteLayout(notetype);
  const { options, answer } = positions;
  if (editor !== "choice" || options === undefined || answer === undefined) return fields;
  const rows = readOptions(fields[options] ?? "");
  const letters = readChoiceAnswer(rows, fields[answer] ?? "");
  const labelled = fields.with(options, writeOptions(rows));
  return letters.length > 0 ? labelled.with(answer, letters.join()) : labelled;
}
