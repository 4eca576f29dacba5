import { service } from "../../core/state/service";
import { phoneRecognizer } from "../../platform/dictation/phoneRecognizer";
import { RecognizerHolder } from "./RecognizerHolder";
import { sttModelManagerProvider } from "./sttModelManagerProvider";

export const recognizerHolderProvider = service(
  "recognizerHolderProvider",
  (get) =>
    new RecognizerHolder({
      models: get(sttModelManagerProvider),
      openPhoneRecognizer: phoneRecognizer,
      openModelRecognizer: async (folder) =>
        (await import("../../platform/dictation/modelRecognizer")).openModelRecognizer(folder),
    }),
);
