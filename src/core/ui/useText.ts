import { useAtomValue } from "../state/atom";
import { screenLanguageProvider } from "../state/effectiveLocaleProvider";
import type { Language, Text } from "../text/Text";

export function useLanguage(): Language {
  return useAtomValue(screenLanguageProvider);
}

type Say = (text: Text) => string;

const sayIn: Record<Language, Say> = { zh: ({ zh }) => zh, en: ({ en }) => en };

/** Gives the function that says a text in the learner's language. */
export const useText = (): Say => sayIn[useLanguage()];
