import { pageKey } from "../../core/ui/navigator/Navigator";

/** Keeps a part of a sound; gives the new file. */
export const audioTrimPage = pageKey<{ file: File }, File>("audioTrim");
