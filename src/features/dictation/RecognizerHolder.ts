import { AppLogger } from "../../core/AppLogger";
import { Watched } from "../../core/state/Watched";
import type { SttRecognizer } from "../../platform/dictation/SttRecognizer";
import { VoiceModelError } from "../../platform/dictation/VoiceModelError";
import type { SttModelManager } from "./SttModelManager";
import { isOfPhone, type VoiceModel } from "./sttModels";

/**
 * `loading`: nothing is known yet. `error`: there is no way to listen. `needDownload`: the model in use is not here, which
 * may be on its way, or it is broken. `ready`: dictation can begin.
 */
export type SttPhase = "loading" | "error" | "needDownload" | "initializing" | "ready";

export interface HolderParts {
  readonly models: SttModelManager;
  openPhoneRecognizer(language: string): SttRecognizer;
  openModelRecognizer(folder: FileSystemDirectoryHandle): Promise<SttRecognizer>;
}

/** Makes a recogniser of the model in use, and holds it as long as somebody dictates: it takes much memory. */
export class RecognizerHolder extends Watched<{ readonly phase: SttPhase }> {
  private held?: { readonly model: VoiceModel; readonly recognizer: SttRecognizer };
  /** The newest one: an earlier one that ends late changes nothing. */
  private assembly = 0;

  constructor(private readonly parts: HolderParts) {
    super({ phase: "loading" });
  }

  /** The one that hears the learner now. A download may bring another one into use meanwhile. */
  heldModel(): VoiceModel | undefined {
    return this.held?.model;
  }

  /**
   * The recogniser of the current model. Where that is on its way, this waits for it. Nothing where there is none, which
   * the phase explains, or where somebody has asked again meanwhile.
   */
  async assembleEngine(): Promise<SttRecognizer | undefined> {
    this.assembly += 1;
    const { assembly } = this;
    const isNewest = () => assembly === this.assembly;
    const { models } = this.parts;
    if (!this.held) this.change({ phase: "loading" });
    await models.findCurrent();
    if (isNewest() && models.currentModel() && !models.isCurrentHere()) {
      this.release();
      this.change({ phase: "needDownload" });
      await models.waitForCurrent();
    }
    if (!isNewest()) return undefined;
    const model = models.currentModel();
    if (!model) {
      this.change({ phase: "error" });
      if (!models.getState().failure) models.tellFailure("noModel");
      return undefined;
    }
    if (!models.isCurrentHere()) return undefined;
    models.tellFailure(undefined);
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
    if (isOfPhone(model)) return openPhoneRecognizer(model.hears);
    try {
      const folder = await models.folderOf(model);
      if (!folder) throw new DOMException("The folder of the model is gone", "NotFoundError");
      return await openModelRecognizer(folder);
    } catch (error) {
      AppLogger.error("[STT] The voice model cannot be used", error);
      // Files that are missing say so themselves.
      const isCorrupted =
        error instanceof DOMException || (error instanceof VoiceModelError && error.isCorrupted);
      if (!isNewest()) return undefined;
      this.change({ phase: "needDownload" });
      models.tellFailure(isCorrupted ? "modelCorrupted" : "engineInit");
      return undefined;
    }
  }

  /** Gives the memory of the model back. A download goes on. */
  onSheetClosed() {
    this.assembly += 1;
    this.release();
    this.change({ phase: "loading" });
  }

  private release() {
    this.held?.recognizer.release();
    this.held = undefined;
  }
}
