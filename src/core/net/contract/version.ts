import * as v from "valibot";
import { endpoint } from "./endpoint";
import { wholeNumber } from "./values";

const text = v.nullish(v.string(), "");
const whole = v.pipe(v.nullish(v.number(), 0), v.transform(Math.trunc));

/** Tells an app about newer versions. */
export const checkVersion = endpoint({
  method: "GET",
  path: "/app/version/check",
  request: v.object({
    platform: v.string(),
    channel: v.string(),
    version: v.string(),
    build: wholeNumber,
  }),
  data: v.object({
    has_update: v.fallback(v.boolean(), false),
    /** This build can no longer be used. */
    force_update: v.fallback(v.boolean(), false),
    channel: text,
    latest_version: text,
    latest_build: whole,
    title: text,
    message: text,
    release_notes: text,
    download_url: text,
    store_url: text,
    file_size: whole,
    self_update_enabled: v.fallback(v.boolean(), true),
    landing_url: text,
  }),
});

export type AppUpdateInfo = v.InferOutput<typeof checkVersion.data>;
