import { apiClientProvider } from "../../core/net/apiClientProvider";
import { sttModels } from "../../core/net/contract/dictation";
import { service } from "../../core/state/service";
import { hasPhoneRecognizer, phoneRecognizer } from "../../platform/dictation/phoneRecognizer";
import { SttModelManager } from "./SttModelManager";
import { deviceSttModelStore } from "./SttModelStore";

export const sttModelManagerProvider = service("sttModelManagerProvider", (get) => {
  const client = get(apiClientProvider);
  return new SttModelManager({
    store: deviceSttModelStore(),
    fetchCatalog: () => client.call(sttModels, {}, { isBackground: true }),
    openPhoneRecognizer: hasPhoneRecognizer() ? phoneRecognizer : undefined,
    openModelRecognizer: async (folder) =>
      (await import("../../platform/dictation/modelRecognizer")).openModelRecognizer(folder),
    language: () => (client.locale().language === "en" ? "en" : "zh"),
  });
});
