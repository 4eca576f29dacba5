import { AppLogger } from "../AppLogger";
import { storedSetting } from "./storedSetting";

const languageKey = "app_locale_lang_code";
const countryKey = "app_locale_country_code";

/** The language that the learner chose. `undefined` to follow the system. */
export const AppLocaleNotifier = storedSetting<Intl.Locale | undefined>({
  read: (store) => {
    const language = store.getString(languageKey);
    if (!language) return undefined;
    try {
      return new Intl.Locale(language, { region: store.getString(countryKey) || undefined });
    } catch {
      AppLogger.warning(`[Locale] The stored language "${language}" is invalid; using the system's`);
      return undefined;
    }
  },
  write: (store, locale) => {
    if (locale) store.set(languageKey, locale.language);
    else store.remove(languageKey);
    if (locale?.region) store.set(countryKey, locale.region);
    else store.remove(countryKey);
  },
});
