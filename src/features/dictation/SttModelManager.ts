import * as v from "valibot";
import { AppLogger } from "../../core/AppLogger";
import { type SttModelCatalog, type SttModelInfo, sttModelInfo } from "../../core/net/contract/dictation";
import { Watched } from "../../core/state/Watched";
import type { Language } from "../../core/text/Text";
import { InstallFailure } from "./InstallFailure";
import type { InstallNews } from "./installModel";
import { initialSttState, type SttFailure, type SttModelState } from "./SttModelState";
import type { SttModelStore } from "./SttModelStore";
import { isOfPhone, phoneModels, type VoiceModel } from "./sttModels";

export interface SttManagerParts {
  readonly store: SttModelStore;
  fetchCatalog(): Promise<SttModelCatalog>;
  /** Whether the phone recognises speech by itself. */
  readonly hasPhoneModels: boolean;
  /** What the learner reads the app in. */
  language(): Language;
}

const failureOf = { download: "download", corrupted: "modelCorrupted", full: "storageFull" } as const;

/** Knows the voice models, brings them to the device, and says which one is in use. */
export class SttModelManager extends Watched<SttModelState> {
  private catalog?: SttModelCatalog;
  private fetching?: Promise<void>;
  private hasFetched = false;
  /** The newest one: an earlier one that ends late changes nothing. */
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
      models: [...(this.parts.hasPhoneModels ? phoneModels : []), ...listed, ...dropped],
      defaultCode: this.catalog?.default_code ?? "",
      installedCodes: new Set(Object.keys(index.models)),
    });
    this.change({ activeCode: index.active_code ?? undefined });
    // Where nobody has chosen yet, the one that dictation will take.
    const current = this.currentModel();
    this.change({ activeCode: current && this.isHere(current) ? current.model_code : undefined });
  }

  private isHere(model: VoiceModel): boolean {
    return isOfPhone(model) || this.state.installedCodes.has(model.model_code);
  }

  /** The one that was chosen; before that, what works at once. */
  currentModel(): VoiceModel | undefined {
    const { models, activeCode, defaultCode } = this.state;
    const language = this.parts.language();
    return (
      models.find((model) => model.model_code === activeCode && this.isHere(model)) ??
      models.find((model) => !isOfPhone(model) && this.isHere(model)) ??
      models.find((model) => isOfPhone(model) && model.languages[0] === language) ??
      models.find(({ model_code }) => model_code === defaultCode) ??
      models[0]
    );
  }

  isCurrentHere(): boolean {
    const model = this.currentModel();
    return model !== undefined && this.isHere(model);
  }

  /** Settles when it is known what there is. Nobody waits for the server's list who can speak without it. */
  async findCurrent() {
    if (this.state.models.length === 0) await this.readDevice();
    const listed = this.hasFetched ? undefined : this.loadCatalog();
    if (!this.isCurrentHere()) await listed;
  }

  /** Settles when the current model is here, or when nothing is on its way any more. */
  async waitForCurrent() {
    while (this.download && !this.isCurrentHere()) await this.download.ended;
  }

  /** Nothing where it is gone. */
  folderOf({ model_code: code }: SttModelInfo) {
    return this.parts.store.installedDirFor(code);
  }

  /** What is told wherever there are models to choose from; without one, all is well again. */
  tellFailure(failure?: SttFailure) {
    this.change({ failure });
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
      const { activeCode = "", installedCodes } = this.state;
      if (isChosen || !installedCodes.has(activeCode)) await this.parts.store.setActiveCode(code);
      await this.readDevice();
      if (!signal.aborted) this.change({ downloadingCode: undefined });
    } catch (error) {
      // Whoever stopped it has said what comes then.
      if (signal.aborted) return;
      AppLogger.error("[STT] The voice model could not be installed", error);
      const failure = error instanceof InstallFailure ? failureOf[error.trouble] : "download";
      this.change({ downloadingCode: undefined, stage: "failed", failure });
    }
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
    this.change({ downloadingCode: undefined, stage: "cancelled" });
  }

  async setActiveModel(model: VoiceModel) {
    if (!this.isHere(model)) return;
    await this.parts.store.setActiveCode(model.model_code);
    this.change({ activeCode: model.model_code });
  }

  async deleteModel({ model_code: code }: SttModelInfo) {
    await this.parts.store.deleteModel(code);
    await this.readDevice();
  }
}
