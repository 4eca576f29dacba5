import * as v from "valibot";
import { endpoint } from "./endpoint";

/** The features of this server, which depend on its settings. Works without a login. */
export const fetchServerStatus = endpoint({
  method: "GET",
  path: "/app/status",
  data: v.object({
    /** Whether the server has an AI model. Without one, AI buttons must not ask for a login or for gems. */
    has_ai: v.nullish(v.boolean(), false),
  }),
});
