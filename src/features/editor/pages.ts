import type { CardId, DeckId, NoteId, NotetypeId } from "../../core/db/ids";
import type { OcclusionShape } from "../../core/text/OcclusionShape";
import { pageKey } from "../../core/ui/navigator/Navigator";

/** A card or note to edit; without one, where and how a new one begins. */
export interface CreateCardParams {
  readonly cardId?: CardId;
  readonly noteId?: NoteId;
  readonly deckId?: DeckId;
  readonly notetypeId?: NotetypeId;
}

/** Writes a new card, or changes one. True when something was saved. */
export const cardEditorPage = pageKey<CreateCardParams, boolean>("cardEditor");

interface OcclusionEditParams {
  /** The picture as its field names it. */
  readonly picture: string;
  readonly shapes: readonly OcclusionShape[];
  /** All masks cover the picture while one is asked. */
  readonly hideAll: boolean;
  /** Numbers up to this one belong to stored cards. */
  readonly takenOrdinals: number;
  /** Hears of each change, for when the learner leaves by the back gesture. */
  readonly onChange: (shapes: readonly OcclusionShape[]) => void;
}

/** Masks over a picture, on a full screen. */
export const occlusionEditPage = pageKey<OcclusionEditParams, readonly OcclusionShape[]>("occlusionEdit");

/** What the learner wants of a photo: the picture, which lies in the media store by now, or the words on it. */
export type CameraCaptureResult =
  | { readonly action: "insertImage"; readonly name: string }
  | { readonly action: "extractText"; readonly photo: File };

/** Takes a photo, or picks one. */
export const cameraPage = pageKey<
  { readonly offersPicture?: boolean; readonly offersText?: boolean },
  CameraCaptureResult
>("camera");
