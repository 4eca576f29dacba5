import * as v from "valibot";
import { endpoint } from "./endpoint";

/** The limit for learners' pictures, in bytes. */
export const maxPictureSize = 4 * 1024 * 1024;

/** Expects a form with the `file`, and its purpose in `biz_type`. */
export const uploadFile = endpoint({
  method: "POST",
  path: "/app/upload/file",
  data: v.object({ full_url: v.optional(v.string(), ""), url: v.optional(v.string(), "") }),
});
