import * as v from "valibot";
import { AppLogger } from "../../core/AppLogger";
import { type SttModelCatalog, type SttModelInfo, sttModelInfo } from "../../core/net/contract/dictation";
import { ObservableState } from "../../core/state/ObservableState";
import type { Language } from "../../core/text/Text";
import { InstallFailure } from "./InstallFailure";
import type { InstallMessage } from "./installModel";
import { initialSttState, type SttFailure, type SttModelState } from "./SttModelState";
import type { SttModelStore } from "./SttModelStore";
import { isPhoneModel, phoneModels, type VoiceModel } from "./sttModels";

export interface SttManagerParts {
  readonly store: SttModelStore;
  fetchCatalog(): Promise<SttModelCatalog>;
  /** Whether the browser has its own speech recognition. */
  readonly hasPhoneModels: boolean;
  /** The language of the app. */
  language(): Language;
}

const failureOf = { download: "download", corrupted: "modelCorrupted", full: "storageFull" } as const;

/** Lists, downloads and deletes voice models, and decides which one is current. */
export class SttModelManager extends ObservableState<SttModelState> {
  private catalog?: SttModelCatalog;
  private fetching?: Promise<void>;
  private hasFetched = false;
  /** The latest download. Earlier ones that end late are ignored. */
  private download?: { controller: AbortController; ended: Promise<void> };

  constructor(private readonly parts: SttManagerParts) {
    super(initialSttState);
  }

  /** Loads the server's list of models. Without a network, the last one is used. */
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
      AppLogger.warning("[STT] Could not load the list of voice models", error);
      if (!this.catalog && this.state.installedCodes.size === 0) failure = "manifestLoad";
    }
    await this.readDevice();
    // Keeps other errors that have occurred meanwhile.
    const isOwn = this.state.failure === undefined || this.state.failure === "manifestLoad";
    this.change({ isFetching: false, ...(isOwn && { failure }) });
  }

  /** Reads the models that are available without a network. */
  async readDevice() {
    this.catalog ??= await this.parts.store.loadCatalog();
    const index = await this.parts.store.loadInstalledIndex();
    const listedModels = this.catalog?.items ?? [];
    // Installed models that the server no longer lists can still be used and deleted.
    const unlistedModels = Object.values(index.models)
      .filter(({ code }) => !listedModels.some(({ model_code }) => model_code === code))
      .map(({ code, version }) => v.parse(sttModelInfo, { model_code: code, name: code, version }));
    this.change({
      models: [...(this.parts.hasPhoneModels ? phoneModels : []), ...listedModels, ...unlistedModels],
      defaultCode: this.catalog?.default_code ?? "",
      installedCodes: new Set(Object.keys(index.models)),
    });
    this.change({ activeCode: index.active_code ?? undefined });
    // If the learner has not chosen a model, this is the one that dictation will use.
    const current = this.currentModel();
    this.change({ activeCode: current && this.isAvailable(current) ? current.model_code : undefined });
  }

  private isAvailable(model: VoiceModel): boolean {
    return isPhoneModel(model) || this.state.installedCodes.has(model.model_code);
  }

  /** Returns the chosen model, or else one that works without a download, if there is any. */
  currentModel(): VoiceModel | undefined {
    const { models, activeCode, defaultCode } = this.state;
    const language = this.parts.language();
    return (
      models.find((model) => model.model_code === activeCode && this.isAvailable(model)) ??
      models.find((model) => !isPhoneModel(model) && this.isAvailable(model)) ??
      models.find((model) => isPhoneModel(model) && model.languages[0] === language) ??
      models.find(({ model_code }) => model_code === defaultCode) ??
      models[0]
    );
  }

  isCurrentAvailable(): boolean {
    const model = this.currentModel();
    return model !== undefined && this.isAvailable(model);
  }

  /** Waits until the current model is known, but for the server's list only if no model works without it. */
  async findCurrent() {
    if (this.state.models.length === 0) await this.readDevice();
    const loading = this.hasFetched ? undefined : this.loadCatalog();
    if (!this.isCurrentAvailable()) await loading;
  }

  /** Waits until the current model is installed, or no download is in progress. */
  async waitForCurrent() {
    while (this.download && !this.isCurrentAvailable()) await this.download.ended;
  }

  /** Returns `undefined` if the folder is missing. */
  folderOf({ model_code: code }: SttModelInfo) {
    return this.parts.store.installedDirFor(code);
  }

  /** Sets the error that is shown with the list of models. `undefined` clears it. */
  showFailure(failure?: SttFailure) {
    this.change({ failure });
  }

  /** Downloads a model. It becomes the current one if it was chosen for dictation or is the only one. */
  async downloadModel(model: SttModelInfo, { isChosen }: { isChosen: boolean }) {
    this.download?.controller.abort();
    const controller = new AbortController();
    const download = { controller, ended: this.install(model, { isChosen, signal: controller.signal }) };
    this.download = download;
    await download.ended;
    if (this.download === download) this.download = undefined;
  }

  private async install(
    model: SttModelInfo,
    { isChosen, signal }: { isChosen: boolean; signal: AbortSignal },
  ) {
    const { model_code: code } = model;
    this.change({
      downloadingCode: code,
      stage: "preparing",
      progress: 0,
      receivedBytes: 0,
      totalBytes: 0,
      failure: undefined,
    });
    const onMessage = (message: InstallMessage) => {
      if (!signal.aborted) this.showProgress(message);
    };
    try {
      await this.parts.store.installModel(model, { onMessage, signal });
      const { activeCode = "", installedCodes } = this.state;
      if (isChosen || !installedCodes.has(activeCode)) await this.parts.store.setActiveCode(code);
      await this.readDevice();
      if (!signal.aborted) this.change({ downloadingCode: undefined });
    } catch (error) {
      // Cancelled: `cancelDownload` or the next download has already updated the state.
      if (signal.aborted) return;
      AppLogger.error("[STT] The voice model could not be installed", error);
      const failure = error instanceof InstallFailure ? failureOf[error.kind] : "download";
      this.change({ downloadingCode: undefined, stage: "failed", failure });
    }
  }

  private showProgress(message: InstallMessage) {
    if ("received" in message) {
      const { received, total } = message;
      const progress = total > 0 ? Math.min(received / total, 1) : 0;
      this.change({ stage: "downloading", receivedBytes: received, totalBytes: total, progress });
    } else if ("waits" in message) this.change({ stage: "waiting" });
    else if ("verifies" in message) this.change({ stage: "verifying" });
  }

  cancelDownload() {
    this.download?.controller.abort();
    this.download = undefined;
    this.change({ downloadingCode: undefined, stage: "cancelled" });
  }

  async setActiveModel(model: VoiceModel) {
    if (!this.isAvailable(model)) return;
    await this.parts.store.setActiveCode(model.model_code);
    this.change({ activeCode: model.model_code });
  }

  async deleteModel({ model_code: code }: SttModelInfo) {
    await this.parts.store.deleteModel(code);
    await this.readDevice();
  }
}
