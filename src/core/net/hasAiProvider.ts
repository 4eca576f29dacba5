import { atom } from "../state/atom";
import { loaded } from "../state/loaded";
import { preferenceStoreProvider } from "../state/services";
import { apiClientProvider } from "./apiClientProvider";
import { fetchServerStatus } from "./contract/status";

const key = "server_has_ai";

const answer = loaded(async (get) => {
  const { has_ai } = await get(apiClientProvider).call(fetchServerStatus, {}, { isBackground: true });
  get(preferenceStoreProvider).set(key, String(has_ai));
  return has_ai;
});

/**
 * Whether a model answers on the server, as far as this phone has ever heard. Setting it, without a value, asks the
 * server once more.
 */
export const hasAiProvider = atom(
  (get): boolean | undefined => {
    const { data } = get(answer);
    if (data !== undefined) return data;
    const heard = get(preferenceStoreProvider).getString(key);
    return heard === undefined ? undefined : heard === "true";
  },
  (_get, set) => set(answer),
);
