import * as v from "valibot";

/** Makes a name from the server safe to use as a file or folder: it must not lead anywhere else. */
function sanitizeFileName(text: string): string {
  const name = text.replace(/[^A-Za-z0-9_.-]/g, "_");
  if (/^\.{0,2}$/.test(name)) throw new Error(`"${text}" is no valid file name`);
  return name;
}

const isPlain = (name: string) => /^[A-Za-z0-9_.-]+$/.test(name) && !/^\.{1,2}$/.test(name);

const text = v.nullish(v.string(), "");

const installedModel = v.object({
  code: text,
  version: text,
  /** The digest of the model's package. */
  md5: text,
  /** The model's folder, within that of all models. */
  dir_name: v.pipe(text, v.check(isPlain)),
});
type SttInstalledModel = v.InferOutput<typeof installedModel>;

const installedIndex = v.object({
  active_code: v.nullish(v.string(), null),
  models: v.nullish(v.record(v.string(), installedModel), {}),
});
/** The voice models on the device. */
export type SttInstalledIndex = v.InferOutput<typeof installedIndex>;

export const emptyIndex: SttInstalledIndex = { active_code: null, models: {} };

/** Returns `undefined` if the JSON is damaged. */
export function readInstalledIndex(json: string): SttInstalledIndex | undefined {
  try {
    return v.parse(installedIndex, JSON.parse(json));
  } catch {
    return undefined;
  }
}

export const folderName = ({ code, version }: { code: string; version: string }): string =>
  `${sanitizeFileName(code)}_${version && sanitizeFileName(version)}`;

/** Rebuilds a damaged index from the folders of complete models. */
export function indexOfFolders(folders: readonly string[]): SttInstalledIndex {
  const models = folders.map((dir_name): SttInstalledModel => {
    const end = dir_name.lastIndexOf("_");
    return { code: dir_name.slice(0, end), version: dir_name.slice(end + 1), md5: "", dir_name };
  });
  return { active_code: null, models: Object.fromEntries(models.map((model) => [model.code, model])) };
}
