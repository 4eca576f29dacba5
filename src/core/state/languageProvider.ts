import type { Language } from "../text/Text";
import { atom } from "./atom";

/** The language of every text on screen. */
export const languageProvider = atom<Language>("zh");
