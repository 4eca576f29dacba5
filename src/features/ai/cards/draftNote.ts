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
  /** Why the draft cannot be saved yet. */
  readonly problem?: CardProblem;
}

/** Returns the note type of a draft. An unknown one becomes the basic type, with question and answer. */
function notetypeOfDraft({ notetypeId }: AiCardDraft, notetypes: readonly AnkiNotetype[]): AnkiNotetype {
  const isOfDraft = ({ id }: AnkiNotetype) => id === notetypeId;
  return (
    notetypes.find(isOfDraft) ??
    buildStockNotetypes().find(isOfDraft) ??
    stockNotetypeForKind(StockKind.basic)
  );
}

/** Converts a draft to a note, as if the learner had typed it. */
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

/** Adds letters to the options of a choice question, because the answer refers to them. */
function withLabels(fields: readonly string[], notetype: AnkiNotetype): readonly string[] {
  const { editor, positions } = noteLayout(notetype);
  const { options, answer } = positions;
  if (editor !== "choice" || options === undefined || answer === undefined) return fields;
  const rows = readOptions(fields[options] ?? "");
  const letters = readChoiceAnswer(rows, fields[answer] ?? "");
  const labelled = fields.with(options, writeOptions(rows));
  return letters.length > 0 ? labelled.with(answer, letters.join()) : labelled;
}
