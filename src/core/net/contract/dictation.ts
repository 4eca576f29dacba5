import * as v from "valibot";
import { endpoint } from "./endpoint";
import { textsByLanguage } from "./values";

const text = v.nullish(v.string(), "");
const whole = (usual: number) => v.pipe(v.nullish(v.number(), usual), v.transform(Math.trunc));

/** A model for speech recognition on the phone, as a package to download. */
export const sttModelInfo = v.object({
  id: whole(0),
  model_code: text,
  name: text,
  name_i18n: textsByLanguage,
  desc_i18n: textsByLanguage,
  name_resolved: text,
  desc_resolved: text,
  /** "streaming" models transcribe while the learner speaks, all others after each sentence. */
  kind: v.nullish(v.string(), "streaming"),
  /** Such as zh, en or yue. */
  languages: v.pipe(
    v.nullish(v.array(v.unknown()), []),
    v.transform((languages) => languages.map(String)),
  ),
  /** From 1 to 5. */
  accuracy_level: whole(4),
  version: text,
  /** A full URL, or a path on the server's origin. The package is a zip file with a `manifest.json`. */
  file_url: text,
  file_size: whole(0),
  /** Empty if the package has no checksum. */
  file_md5: text,
  /** Exactly 1 for a recommended one. */
  is_default: whole(0),
  sort_order: v.nullish(v.number()),
});
export type SttModelInfo = v.InferOutput<typeof sttModelInfo>;

export const sttModelCatalog = v.object({
  items: v.nullish(v.array(sttModelInfo), []),
  default_code: text,
  locale: v.nullish(v.string()),
});
export type SttModelCatalog = v.InferOutput<typeof sttModelCatalog>;

export const sttModels = endpoint({ method: "GET", path: "/app/stt/models", data: sttModelCatalog });
