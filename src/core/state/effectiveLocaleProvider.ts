import type { Language } from "../text/Text";
import { AppLocaleNotifier } from "./AppLocaleNotifier";
import { atom } from "./atom";
import { service } from "./service";

export const systemLocaleProvider = service("systemLocaleProvider", () => {
  try {
    return new Intl.Locale(navigator.language);
  } catch {
    // Some systems report an invalid language, such as "en-US@posix".
    return new Intl.Locale("en");
  }
});

const isSpoken = (locale: Intl.Locale) => locale.language === "zh" || locale.language === "en";

/** The app's locale: the chosen one, or the system's if it is Chinese or English, or else English. */
export const effectiveLocaleProvider = atom((get): Intl.Locale => {
  const system = get(systemLocaleProvider);
  return get(AppLocaleNotifier) ?? (isSpoken(system) ? system : new Intl.Locale("en"));
});

/** The language of the screens. Learners who speak neither Chinese nor English more likely read English. */
export const screenLanguageProvider = atom((get): Language => {
  const locale = get(AppLocaleNotifier) ?? get(systemLocaleProvider);
  return locale.language === "zh" ? "zh" : "en";
});
