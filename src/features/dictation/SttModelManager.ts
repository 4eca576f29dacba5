import * as v from "valibot";
import { AppLogger } from "../../core/AppLogger";
import { type SttModelCatalog, type SttModelInfo, sttModelInfo } from "../../core/net/contract/dictation";
import { Watched } from "../../core/state/Watched";
import type { Language } from "../../core/text/Text";
import type { SttRecognizer } from "../../platform/dictation/SttRecognizer";
import { VoiceModelError } from "../../platform/dictation/VoiceModelError";
import { InstallFailure } from "./InstallFailure";
import type { InstallNews } from "./installModel";
import { initialSttState, type SttFailure, type SttModelState } from "./SttModelState";
import type { SttModelStore } from "./SttModelStore";
import { phoneLanguageOf, phoneModels } from "./sttModels";

export interface SttManagerParts {
  readonly store: SttModelStore;
  fetchCatalog(): Promise<SttModelCatalog>;
  /** The recogniser that the phone has by itself, where it has one. */
  readonly openPhoneRecognizer?: (language: string) => SttRecognizer;
  openModelRecognizer(folder: FileSystemDirectoryHandle): Promise<SttRecognizer>;
  /** What the learner reads the app in. */
  language(): Language;
}

const failureOf = { download: "download", corrupted: "modelCorrupted", full: "storageFull" } as const;

/** Knows the voice models, brings them to the device, and makes a recogniser of the one in use. */
export class SttModelManager extends Watched<SttModelState> {
  private catalog?: SttModelCatalog;
  private fetching?: Promise<void>;
  private hasFetched = false;
  private held?: { code: string; recognizer: SttRecognizer };
  /** The newest assembly and the newest download: an earlier one that ends late changes nothing. */
  private assembly = 0;
  private download?: { controller: AbortController; ended: Promise<void> };

  constructor(private readonly parts: SttManagerParts) {
    super(initialSttState);
  }

  /** Without a network the list is the one that came last. */
  loadCatalog(): Promise<void> {
    this.fetching ??= this.fetchCatalog().finally(() => {
      this.fetching = undefined;
    });
    return this.fetching;
  }

  private async fetchCatalog() {
    let failure: SttFailure | undefined;
    this.change({ isFetching: true });
    await this.readDevice();
    try {
      this.catalog = await this.parts.fetchCatalog();
      this.hasFetched = true;
      await this.parts.store.saveCatalog(this.catalog);
    } catch (error) {
      AppLogger.warning("[STT] The list of voice models did not come", error);
      if (!this.catalog && this.state.installedCodes.size === 0) failure = "manifestLoad";
    }
    await this.readDevice();
    // What else went wrong meanwhile stays.
    const isOwn = this.state.failure === undefined || this.state.failure === "manifestLoad";
    this.change({ isFetching: false, ...(isOwn && { failure }) });
  }

  /** What can be had without a network. */
  async readDevice() {
    this.catalog ??= await this.parts.store.loadCatalog();
    const index = await this.parts.store.loadInstalledIndex();
    const listed = this.catalog?.items ?? [];
    // The server has dropped some. Whoever has them can use them, and delete them.
    const dropped = Object.values(index.models)
      .filter(({ code }) => !listed.some(({ model_code }) => model_code === code))
      .map(({ code, version }) => v.parse(sttModelInfo, { model_code: code, name: code, version }));
    this.change({
      models: [...(this.parts.openPhoneRecognizer ? phoneModels : []), ...listed, ...dropped],
      defaultCode: this.catalog?.default_code ?? "",
      installedCodes: new Set(Object.keys(index.models)),
    });
    this.change({ activeCode: index.active_code ?? undefined });
    // Where nobody has chosen yet, the one that dictation will take.
    const current = this.currentModel();
    this.change({ activeCode: current && this.isHere(current) ? current.model_code : undefined });
  }

  private isHere(model: SttModelInfo): boolean {
    return phoneLanguageOf(model) !== undefined || this.state.installedCodes.has(model.model_code);
  }

  /** The one that was chosen; before that, what works at once. */
  currentModel(): SttModelInfo | undefined {
    const { models, activeCode, defaultCode } = this.state;
    const language = this.parts.language();
    return (
      models.find((model) => model.model_code === activeCode && this.isHere(model)) ??
      models.find((model) => !phoneLanguageOf(model) && this.isHere(model)) ??
      models.find((model) => phoneLanguageOf(model)?.startsWith(language)) ??
      models.find(({ model_code }) => model_code === defaultCode) ??
      models[0]
    );
  }

  /** The one that hears the learner now. A download may bring another one into use meanwhile. */
  heldModel(): SttModelInfo | undefined {
    return this.state.models.find(({ model_code }) => model_code === this.held?.code);
  }

  /**
   * The recogniser of the current model. Where that is on its way, this waits for it. Nothing where there is none, which
   * the state explains, or where somebody has asked again meanwhile.
   */
  async assembleEngine(): Promise<SttRecognizer | undefined> {
    this.assembly += 1;
    const { assembly } = this;
    const isNewest = () => assembly === this.assembly;
    if (!this.held) this.change({ phase: "loading" });
    if (this.state.models.length === 0) await this.readDevice();
    const listed = this.hasFetched ? undefined : this.loadCatalog();
    // Nobody waits for a list who can speak without it.
    if (!this.isCurrentHere()) await listed;
    while (isNewest() && this.download && !this.isCurrentHere()) {
      this.change({ phase: "downloading" });
      await this.download.ended;
    }
    if (!isNewest()) return undefined;
    const model = this.currentModel();
    if (!model) {
      this.change({ phase: "error", failure: this.state.failure ?? "noModel" });
      return undefined;
    }
    if (!this.isHere(model)) {
      this.change({ phase: "needDownload" });
      return undefined;
    }
    if (this.held?.code !== model.model_code) {
      this.releaseEngine();
      this.change({ phase: "initializing", failure: undefined });
      const recognizer = await this.open(model);
      if (!isNewest()) {
        recognizer?.release();
        return undefined;
      }
      if (!recognizer) return undefined;
      this.held = { code: model.model_code, recognizer };
    }
    this.change({ phase: "ready", failure: undefined });
    return this.held?.recognizer;
  }

  private isCurrentHere(): boolean {
    const model = this.currentModel();
    return model !== undefined && this.isHere(model);
  }

  private async open(model: SttModelInfo): Promise<SttRecognizer | undefined> {
    const language = phoneLanguageOf(model);
    if (language) return this.parts.openPhoneRecognizer?.(language);
    const { assembly } = this;
    try {
      const folder = await this.parts.store.installedDirFor(model.model_code);
      if (!folder) throw new DOMException("The folder of the model is gone", "NotFoundError");
      return await this.parts.openModelRecognizer(folder);
    } catch (error) {
      AppLogger.error("[STT] The voice model cannot be used", error);
      // Files that are missing say so themselves.
      const isCorrupted =
        error instanceof DOMException || (error instanceof VoiceModelError && error.isCorrupted);
      if (assembly === this.assembly)
        this.change({ phase: "needDownload", failure: isCorrupted ? "modelCorrupted" : "engineInit" });
      return undefined;
    }
  }

  /** One that was chosen for dictation comes into use; so does the first one of all. */
  async downloadModel(model: SttModelInfo, { isChosen }: { isChosen: boolean }) {
    this.download?.controller.abort();
    const controller = new AbortController();
    const own = { controller, ended: this.install(model, { isChosen, signal: controller.signal }) };
    this.download = own;
    await own.ended;
    if (this.download === own) this.download = undefined;
  }

  private async install(
    model: SttModelInfo,
    { isChosen, signal }: { isChosen: boolean; signal: AbortSignal },
  ) {
    const { model_code: code } = model;
    this.change({
      phase: "downloading",
      downloadingCode: code,
      stage: "preparing",
      progress: 0,
      receivedBytes: 0,
      totalBytes: 0,
      failure: undefined,
    });
    const onNews = (news: InstallNews) => {
      if (!signal.aborted) this.hearOfDownload(news);
    };
    try {
      await this.parts.store.installModel(model, { onNews, signal });
      if (this.held?.code === code) this.releaseEngine();
      const { activeCode = "", installedCodes } = this.state;
      if (isChosen || !installedCodes.has(activeCode)) await this.parts.store.setActiveCode(code);
      await this.readDevice();
      if (!signal.aborted) this.endDownload({ phase: "ready" });
    } catch (error) {
      // Whoever stopped it has said what comes then.
      if (signal.aborted) return;
      AppLogger.error("[STT] The voice model could not be installed", error);
      const failure = error instanceof InstallFailure ? failureOf[error.trouble] : "download";
      this.endDownload({ phase: "needDownload", stage: "failed", failure });
    }
  }

  /** Whoever dictates with another model meanwhile goes on. */
  private endDownload({ phase, ...change }: Pick<SttModelState, "phase"> & Partial<SttModelState>) {
    const isWaitedFor = this.state.phase === "downloading";
    this.change({ ...change, downloadingCode: undefined, ...(isWaitedFor && { phase }) });
  }

  private hearOfDownload(news: InstallNews) {
    if ("received" in news) {
      const { received, total } = news;
      const progress = total > 0 ? Math.min(received / total, 1) : 0;
      this.change({ stage: "downloading", receivedBytes: received, totalBytes: total, progress });
    } else if ("waits" in news) this.change({ stage: "waiting" });
    else if ("verifies" in news) this.change({ stage: "verifying" });
  }

  cancelDownload() {
    this.download?.controller.abort();
    this.download = undefined;
    this.endDownload({ phase: "needDownload", stage: "cancelled" });
  }

  async setActiveModel(model: SttModelInfo) {
    if (!this.isHere(model)) return;
    await this.parts.store.setActiveCode(model.model_code);
    this.change({ activeCode: model.model_code });
  }

  async deleteModel({ model_code: code }: SttModelInfo) {
    if (this.held?.code === code) this.releaseEngine();
    await this.parts.store.deleteModel(code);
    await this.readDevice();
  }

  private releaseEngine() {
    this.held?.recognizer.release();
    this.held = undefined;
  }

  /** Gives the memory of the model back. A download goes on. */
  onSheetClosed() {
    this.assembly += 1;
    this.releaseEngine();
    if (!this.state.downloadingCode) this.change({ phase: "loading" });
  }
}
