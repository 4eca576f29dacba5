import { pageKey } from "../../core/ui/navigator/Navigator";

export const speechRecognitionSettingsPage = pageKey("speechRecognitionSettings");
