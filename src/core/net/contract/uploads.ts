import * as v from "valibot";
import { endpoint } from "./endpoint";

/** Of the pictures that learners send along. */
export const largestPicture = 4 * 1024 * 1024;

/** Takes a form with the `file`, and with what it is for in `biz_type`. */
export const uploadFile = endpoint({
  method: "POST",
  path: "/app/upload/file",
  data: v.object({ full_url: v.optional(v.string(), ""), url: v.optional(v.string(), "") }),
});
