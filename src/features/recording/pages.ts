import { pageKey } from "../../core/ui/navigator/Navigator";

/** Keeps a part of a sound, and returns it as a new file. */
export const audioTrimPage = pageKey<{ file: File }, File>("audioTrim");
