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
  /** Hears of each change, for when the learner leaves by the back gesture. */
  readonly onChange: (shapes: readonly OcclusionShape[]) => void;
}

/** Masks over a picture, on a full screen. */
export const occlusionEditPage = pageKey<OcclusionEditParams, readonly OcclusionShape[]>("occlusionEdit");

/** A photo, and what the learner wants of it. */
export interface CameraCaptureResult {
  readonly file: File;
  readonly action: "insertImage" | "extractText";
}

/** Takes a photo, or picks one. The words in it are offered where there is a text to put them in. */
export const cameraPage = pageKey<{ offersText: boolean }, CameraCaptureResult>("camera");
