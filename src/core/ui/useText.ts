import { useAtomValue } from "../state/atom";
import { screenLanguageProvider } from "../state/effectiveLocaleProvider";
import type { Language, Text } from "../text/Text";

export function useLanguage(): Language {
  return useAtomValue(screenLanguageProvider);
}

type Say = (text: Text) => string;

const sayIn: Record<Language, Say> = { zh: ({ zh }) => zh, en: ({ en }) => en };

/** Returns a function that picks the learner's language from a text. */
export const useText = (): Say => sayIn[useLanguage()];
