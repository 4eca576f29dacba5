import { AppLogger } from "../../core/AppLogger";
import { ObservableState } from "../../core/state/ObservableState";
import type { SttRecognizer } from "../../platform/dictation/SttRecognizer";
import { VoiceModelError } from "../../platform/dictation/VoiceModelError";
import type { SttModelManager } from "./SttModelManager";
import { isPhoneModel, type VoiceModel } from "./sttModels";

/**
 * `loading`: the models are not known yet. `error`: there is no speech recognition. `needDownload`: the
 * current model is damaged, missing or still downloading. `ready`: dictation can start.
 */
export type SttPhase = "loading" | "error" | "needDownload" | "initializing" | "ready";

export interface HolderParts {
  readonly models: SttModelManager;
  openPhoneRecognizer(language: string): SttRecognizer;
  openModelRecognizer(folder: FileSystemDirectoryHandle): Promise<SttRecognizer>;
}

/** Creates the recognizer for the current model, and releases its large memory after the dictation. */
export class RecognizerHolder extends ObservableState<{ readonly phase: SttPhase }> {
  private held?: { readonly model: VoiceModel; readonly recognizer: SttRecognizer };
  /** The number of the latest request. Earlier ones that finish late are ignored. */
  private requestNumber = 0;
  /** The end of the last dictation. The next one waits for it, because both use the same recognizer. */
  private closing?: Promise<void>;

  constructor(private readonly parts: HolderParts) {
    super({ phase: "loading" });
  }

  /** The model that is listening now. A download may change the current model meanwhile. */
  heldModel(): VoiceModel | undefined {
    return this.held?.model;
  }

  /**
   * Returns the recognizer for the current model, and waits for its download. Returns `undefined` if there is
   * none, for which `phase` has the reason, or after a newer call.
   */
  async assembleEngine(): Promise<SttRecognizer | undefined> {
    await this.closing;
    this.requestNumber += 1;
    const { requestNumber } = this;
    const isNewest = () => requestNumber === this.requestNumber;
    const { models } = this.parts;
    if (!this.held) this.change({ phase: "loading" });
    await models.findCurrent();
    if (isNewest() && models.currentModel() && !models.isCurrentAvailable()) {
      this.release();
      this.change({ phase: "needDownload" });
      await models.waitForCurrent();
    }
    if (!isNewest()) return undefined;
    const model = models.currentModel();
    if (!model) {
      this.change({ phase: "error" });
      if (!models.getState().failure) models.showFailure("noModel");
      return undefined;
    }
    if (!models.isCurrentAvailable()) return undefined;
    models.showFailure(undefined);
    if (this.held?.model.model_code !== model.model_code) {
      this.release();
      this.change({ phase: "initializing" });
      const recognizer = await this.open(model, isNewest);
      if (!isNewest()) {
        recognizer?.release();
        return undefined;
      }
      if (!recognizer) return undefined;
      this.held = { model, recognizer };
    }
    this.change({ phase: "ready" });
    return this.held?.recognizer;
  }

  private async open(model: VoiceModel, isNewest: () => boolean): Promise<SttRecognizer | undefined> {
    const { models, openPhoneRecognizer, openModelRecognizer } = this.parts;
    if (isPhoneModel(model)) return openPhoneRecognizer(model.speechLanguage);
    try {
      const folder = await models.folderOf(model);
      if (!folder) throw new DOMException("The model's folder is missing", "NotFoundError");
      return await openModelRecognizer(folder);
    } catch (error) {
      AppLogger.error("[STT] Could not open the voice model", error);
      // Missing files cause a `DOMException`.
      const isCorrupted =
        error instanceof DOMException || (error instanceof VoiceModelError && error.isCorrupted);
      if (!isNewest()) return undefined;
      this.change({ phase: "needDownload" });
      models.showFailure(isCorrupted ? "modelCorrupted" : "engineInit");
      return undefined;
    }
  }

  /** Releases the memory of the model after the last words. A download continues. */
  onSheetClosed(lastWords: Promise<void>) {
    this.closing = lastWords.then(() => {
      this.requestNumber += 1;
      this.release();
      this.change({ phase: "loading" });
    });
  }

  private release() {
    this.held?.recognizer.release();
    this.held = undefined;
  }
}
