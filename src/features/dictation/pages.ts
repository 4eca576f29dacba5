import { pageKey } from "../../core/ui/navigator/Navigator";

/** The voice models that dictation can use. */
export const speechRecognitionSettingsPage = pageKey("speechRecognitionSettings");
