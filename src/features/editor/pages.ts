import type { CardId, DeckId, NoteId, NotetypeId } from "../../core/db/ids";
import type { OcclusionShape } from "../../core/text/OcclusionShape";
import { pageKey } from "../../core/ui/navigator/Navigator";

/** The card or note to edit. Without one, a new note starts with this deck and note type. */
export interface CreateCardParams {
  readonly cardId?: CardId;
  readonly noteId?: NoteId;
  readonly deckId?: DeckId;
  readonly notetypeId?: NotetypeId;
}

/** Creates or edits a card. Returns whether anything was saved. */
export const cardEditorPage = pageKey<CreateCardParams, boolean>("cardEditor");

export interface OcclusionEditParams {
  /** The picture's source, as in its field. */
  readonly picture: string;
  readonly shapes: readonly OcclusionShape[];
  /** Whether all masks cover the picture while one of them is asked. */
  readonly hideAll: boolean;
  /** The highest number of a mask with a stored card. New masks get higher ones. */
  readonly takenOrdinals: number;
  /** Called with each change, so that nothing is lost if the learner leaves by the back gesture. */
  readonly onChange: (shapes: readonly OcclusionShape[]) => void;
}

/** Edits the masks of a picture, on a full screen. */
export const occlusionEditPage = pageKey<OcclusionEditParams, readonly OcclusionShape[]>("occlusionEdit");

/** What the learner wants to use: the picture, which is already in the media store, or the text in it. */
export type CameraCaptureResult =
  | { readonly action: "insertImage"; readonly name: string }
  | { readonly action: "extractText"; readonly photo: File };

/** Takes or picks a photo. */
export const cameraPage = pageKey<
  { readonly offersPicture?: boolean; readonly offersText?: boolean },
  CameraCaptureResult
>("camera");
