import { fetchServerStatus } from "../../src/core/net/contract/status";
import { subject } from "../frame/Subject";

/** What the settings make of this server, for the app to know before anybody asks for it. */
export const status = subject({
  name: "status",
  migrations: {},
  serve(api, { settings }) {
    api.answer(fetchServerStatus, () => ({ has_ai: settings.aiService !== undefined }));
  },
});
