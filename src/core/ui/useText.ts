import { useAtomValue } from "../state/atom";
import { languageProvider } from "../state/languageProvider";
import type { Language, Text } from "../text/Text";

export function useLanguage(): Language {
  return useAtomValue(languageProvider);
}

/** Gives the function that says a text in the learner's language. */
export function useText(): (text: Text) => string {
  const language = useLanguage();
  return (text) => text[language];
}
