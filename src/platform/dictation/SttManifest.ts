import * as v from "valibot";

const integer = (defaultValue: number) =>
  v.pipe(v.nullish(v.number(), defaultValue), v.transform(Math.trunc));

const sttManifest = v.object({
  /** "offline_sensevoice" recognizes each sentence after it has ended. All others recognize during speech. */
  engine: v.nullish(v.string(), ""),
  /** Paths below the model's folder, by role. */
  files: v.nullish(v.record(v.string(), v.string()), {}),
  sample_rate: integer(16_000),
  num_threads: integer(2),
  provider: v.nullish(v.string(), "cpu"),
  language: v.nullish(v.string(), "auto"),
  /** If empty, the engine reads the type from the model. */
  model_type: v.pipe(v.nullish(v.string(), "zipformer"), v.trim()),
});
/** The content of a voice model's `manifest.json`. */
export type SttManifest = v.InferOutput<typeof sttManifest>;

export const readManifest = (json: string): SttManifest => v.parse(sttManifest, JSON.parse(json));
