import * as v from "valibot";
import { endpoint } from "./endpoint";

/** An integer, which may arrive as text. Anything else counts as 0. */
const captchaInteger = v.fallback(
  v.pipe(
    v.union([v.number(), v.string()]),
    v.transform((value) => (/^[+-]?\d+$/.test(String(value)) ? Number(value) : 0)),
  ),
  0,
);

/** A picture in Base64, without the prefix of a data URL. */
const picture = v.optional(
  v.pipe(
    v.string(),
    v.transform((text) => text.slice(text.lastIndexOf(",") + 1)),
  ),
);

/** A background with a gap, and the tile that fits into it. Lengths are in pixels of the background. */
export const generateCaptcha = endpoint({
  method: "POST",
  path: "/common/captcha/generate",
  request: v.object({ type: v.literal("slide"), captcha_token: v.string() }),
  data: v.pipe(
    v.object({
      key: v.optional(v.string(), ""),
      image: picture,
      image_base: picture,
      tile: picture,
      tile_base: picture,
      tile_y: v.optional(captchaInteger),
      tileY: v.optional(captchaInteger),
      tile_width: v.optional(captchaInteger),
      tileWidth: v.optional(captchaInteger),
      tile_height: v.optional(captchaInteger),
      tileHeight: v.optional(captchaInteger),
    }),
    v.transform((data) => ({
      key: data.key,
      background: data.image ?? data.image_base ?? "",
      tile: data.tile ?? data.tile_base ?? "",
      tileY: data.tile_y ?? data.tileY ?? 0,
      tileWidth: data.tile_width ?? data.tileWidth ?? 0,
      tileHeight: data.tile_height ?? data.tileHeight ?? 0,
    })),
  ),
});

export type SlideCaptcha = v.InferOutput<typeof generateCaptcha.data>;

export const verifyCaptcha = endpoint({
  method: "POST",
  path: "/common/captcha/verify",
  request: v.object({
    type: v.literal("slide"),
    key: v.string(),
    captcha_token: v.string(),
    /** The final position of the tile: `118,40`. */
    points: v.pipe(v.string(), v.regex(/^-?\d+,-?\d+$/)),
  }),
  data: v.object({
    passed: v.optional(v.boolean(), false),
    ticket: v.optional(v.string()),
    captcha_ticket: v.optional(v.string()),
    message: v.optional(v.string(), ""),
  }),
});

/** After this time without a wrong password, no captcha is required. Some learners cannot solve one. */
export const minutesWithoutCaptcha = 15;
