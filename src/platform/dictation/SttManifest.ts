import * as v from "valibot";

const whole = (usual: number) => v.pipe(v.nullish(v.number(), usual), v.transform(Math.trunc));

const sttManifest = v.object({
  /** "offline_sensevoice" recognises each sentence when it is over. All others write along. */
  engine: v.nullish(v.string(), ""),
  /** By what they are for, as paths below the model's folder. */
  files: v.nullish(v.record(v.string(), v.string()), {}),
  sample_rate: whole(16_000),
  num_threads: whole(2),
  provider: v.nullish(v.string(), "cpu"),
  language: v.nullish(v.string(), "auto"),
  /** Where it is empty, the model itself says of which kind it is. */
  model_type: v.pipe(v.nullish(v.string(), "zipformer"), v.trim()),
});
/** What a voice model consists of, as its `manifest.json` tells. */
export type SttManifest = v.InferOutput<typeof sttManifest>;

export const readManifest = (json: string): SttManifest => v.parse(sttManifest, JSON.parse(json));
