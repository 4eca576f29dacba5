import { atom } from "../state/atom";
import { loaded } from "../state/loaded";
import { preferenceStoreProvider } from "../state/services";
import { apiClientProvider } from "./apiClientProvider";
import { fetchServerStatus } from "./contract/status";

const key = "server_has_ai";

const hasAi = loaded(async (get) => {
  const { has_ai } = await get(apiClientProvider).call(fetchServerStatus, {}, { isBackground: true });
  get(preferenceStoreProvider).set(key, String(has_ai));
  return has_ai;
});

/**
 * Whether the server has an AI model. Until it responds, this is the last known value, or `undefined` on a
 * new phone. Setting it, without a value, sends the request again.
 */
export const hasAiProvider = atom(
  (get): boolean | undefined => {
    const { data } = get(hasAi);
    if (data !== undefined) return data;
    const stored = get(preferenceStoreProvider).getString(key);
    return stored === undefined ? undefined : stored === "true";
  },
  (_get, set) => set(hasAi),
);
