import type { Language } from "../text/Text";
import { AppLocaleNotifier } from "./AppLocaleNotifier";
import { atom } from "./atom";
import { service } from "./service";

export const systemLocaleProvider = service("systemLocaleProvider", () => {
  try {
    return new Intl.Locale(navigator.language);
  } catch {
    // Some systems give a name that is no language's, such as "en-US@posix".
    return new Intl.Locale("en");
  }
});

const isSpoken = (locale: Intl.Locale) => locale.language === "zh" || locale.language === "en";

/** For what comes from elsewhere: the chosen locale, or the system's if the app speaks it, or else English like the screens. */
export const effectiveLocaleProvider = atom((get): Intl.Locale => {
  const system = get(systemLocaleProvider);
  return get(AppLocaleNotifier) ?? (isSpoken(system) ? system : new Intl.Locale("en"));
});

/** The language of the screens. Whoever speaks neither Chinese nor English more likely reads English. */
export const screenLanguageProvider = atom((get): Language => {
  const locale = get(AppLocaleNotifier) ?? get(systemLocaleProvider);
  return locale.language === "zh" ? "zh" : "en";
});
