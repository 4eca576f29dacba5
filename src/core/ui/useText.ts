import { useAtomValue } from "../state/atom";
import { screenLanguageProvider } from "../state/effectiveLocaleProvider";
import type { Language, Text } from "../text/Text";

export function useLanguage(): Language {
  return useAtomValue(screenLanguageProvider);
}

/** Gives the function that says a text in the learner's language. */
export function useText(): (text: Text) => string {
  const language = useLanguage();
  return (text) => text[language];
}
