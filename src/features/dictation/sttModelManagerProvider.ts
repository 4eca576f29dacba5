import { apiClientProvider } from "../../core/net/apiClientProvider";
import { sttModels } from "../../core/net/contract/dictation";
import { service } from "../../core/state/service";
import { preferenceStoreProvider } from "../../core/state/services";
import { hasPhoneRecognizer } from "../../platform/dictation/phoneRecognizer";
import { SttModelManager } from "./SttModelManager";
import { deviceSttModelStore } from "./SttModelStore";

export const sttModelManagerProvider = service("sttModelManagerProvider", (get) => {
  const client = get(apiClientProvider);
  return new SttModelManager({
    store: deviceSttModelStore(get(preferenceStoreProvider)),
    fetchCatalog: () => client.call(sttModels, {}, { isBackground: true }),
    hasPhoneModels: hasPhoneRecognizer(),
    language: () => (client.locale().language === "en" ? "en" : "zh"),
  });
});
