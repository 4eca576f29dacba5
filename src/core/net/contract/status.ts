import * as v from "valibot";
import { endpoint } from "./endpoint";

/** What this server can do; it depends on how it is run. Anybody may ask. */
export const fetchServerStatus = endpoint({
  method: "GET",
  path: "/app/status",
  data: v.object({
    /** A model answers here. Without one, no way to AI asks for a login or for gems. */
    has_ai: v.nullish(v.boolean(), false),
  }),
});
