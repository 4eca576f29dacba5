import { pageKey } from "../../core/ui/navigator/Navigator";

/** The voice models that dictation can use. */
export const speechRecognitionSettingsPage = pageKey("speechRecognitionSettings");

/** Keeps a part of a sound; gives the new file. */
export const audioTrimPage = pageKey<{ file: File }, File>("audioTrim");
