import * as v from "valibot";
import { AppLogger } from "../../core/AppLogger";
import { type SttModelCatalog, type SttModelInfo, sttModelCatalog } from "../../core/net/contract/dictation";
import { resolveServerUrl } from "../../core/net/serverPaths";
import { openVoiceModels } from "../../platform/dictation/openVoiceModels";
import type { PreferenceStore } from "../../platform/PreferenceStore";
import { InstallFailure } from "./InstallFailure";
import { type InstallMessage, installModel } from "./installModel";
import {
  emptyIndex,
  folderName,
  indexOfFolders,
  readInstalledIndex,
  type SttInstalledIndex,
} from "./SttInstalledIndex";

/** The storage of voice models on the device. */
export interface SttModelStore {
  loadInstalledIndex(): Promise<SttInstalledIndex>;
  setActiveCode(code: string): Promise<void>;
  /** The server's list, as it was last loaded. */
  loadCatalog(): Promise<SttModelCatalog | undefined>;
  saveCatalog(catalog: SttModelCatalog): Promise<void>;
  installModel(
    model: SttModelInfo,
    options: { onMessage: (message: InstallMessage) => void; signal: AbortSignal },
  ): Promise<void>;
  deleteModel(code: string): Promise<void>;
  /** Returns `undefined` if the model is not installed. */
  installedDirFor(code: string): Promise<FileSystemDirectoryHandle | undefined>;
}

const indexKey = "stt.installed.json";
const catalogKey = "stt.catalog.json";

/** The lists are stored with the preferences, because pages can only write files since Safari 26. */
export function deviceSttModelStore(preferences: PreferenceStore): SttModelStore {
  const write = (key: string, content: unknown) => preferences.set(key, JSON.stringify(content));

  async function findModels(): Promise<string[]> {
    const names: string[] = [];
    for await (const [name, entry] of (await openVoiceModels()).entries()) {
      if (entry.kind !== "directory") continue;
      const folder = entry as FileSystemDirectoryHandle;
      const manifest = await folder.getFileHandle("manifest.json").catch(() => undefined);
      if (manifest) names.push(name);
    }
    return names;
  }

  async function loadInstalledIndex(): Promise<SttInstalledIndex> {
    const json = preferences.getString(indexKey);
    if (json === undefined) return emptyIndex;
    const index = readInstalledIndex(json);
    if (index) return index;
    AppLogger.warning("[STT] The list of installed models is damaged, and is rebuilt from their folders");
    return indexOfFolders(await findModels());
  }

  let lastChange: Promise<unknown> = Promise.resolve();
  /** Queues the changes, because each one writes the whole list. */
  function changeIndex(change: (index: SttInstalledIndex) => SttInstalledIndex): Promise<void> {
    const done = lastChange.then(async () => write(indexKey, change(await loadInstalledIndex())));
    lastChange = done.catch(() => {});
    return done;
  }

  async function removeFolder(name: string | undefined) {
    const root = await openVoiceModels();
    if (name) await root.removeEntry(name, { recursive: true }).catch(ignoreMissing);
  }

  return {
    loadInstalledIndex,
    setActiveCode: (code) => changeIndex((index) => ({ ...index, active_code: code })),

    async loadCatalog() {
      const json = preferences.getString(catalogKey);
      const parsed = v.safeParse(v.pipe(v.string(), v.parseJson(), sttModelCatalog), json);
      return parsed.success ? parsed.output : undefined;
    },
    saveCatalog: async (catalog) => write(catalogKey, catalog),

    async installModel(model, options) {
      const { model_code: code, version, file_md5: md5, file_size: size, file_url } = model;
      const url = resolveServerUrl(file_url);
      if (!url) throw new InstallFailure("download", "The catalogue has no URL for this model");
      const { quota, usage } = await navigator.storage.estimate();
      // Room for both the package and its unpacked files.
      if (quota && quota - (usage ?? 0) < 2 * size) throw new InstallFailure("full", "Not enough disk space");
      const dirName = folderName({ code, version });
      const root = await openVoiceModels();
      const packageName = `${dirName}.tmp.zip`;
      try {
        await installModel({ url, md5, dirName, packageName }, options);
      } catch (error) {
        // A partial package is kept for a retry, but deleted if the download was cancelled, or if it has taken the
        // last space on the phone: no review could be stored.
        if (options.signal.aborted || (error instanceof InstallFailure && error.kind === "full")) {
          await removeWithRetry(root, packageName);
          // The installation may have been cancelled while unpacking.
          const { models } = await loadInstalledIndex();
          if (models[code]?.dir_name !== dirName) await removeWithRetry(root, dirName);
        }
        throw error;
      }
      const previousFolder = (await loadInstalledIndex()).models[code]?.dir_name;
      await changeIndex((index) => ({
        ...index,
        models: { ...index.models, [code]: { code, version, md5, dir_name: dirName } },
      }));
      if (previousFolder !== dirName) await removeFolder(previousFolder);
    },

    async deleteModel(code) {
      const { models } = await loadInstalledIndex();
      await removeFolder(models[code]?.dir_name);
      await changeIndex(({ active_code, models: { [code]: _, ...others } }) => ({
        active_code: active_code === code ? null : active_code,
        models: others,
      }));
    },

    async installedDirFor(code) {
      const entry = (await loadInstalledIndex()).models[code];
      return entry && (await openVoiceModels()).getDirectoryHandle(entry.dir_name).catch(() => undefined);
    },
  };
}

/** Retries, because the browser releases the files of a terminated worker with a delay. */
async function removeWithRetry(root: FileSystemDirectoryHandle, name: string) {
  for (let attempt = 0; attempt < 20; attempt++) {
    const isGone = await root.removeEntry(name, { recursive: true }).then(
      () => true,
      (error) => error.name === "NotFoundError",
    );
    if (isGone) return;
    await new Promise((resolve) => setTimeout(resolve, 100));
  }
}

function ignoreMissing(error: unknown) {
  if ((error as Error).name !== "NotFoundError") throw error;
}
