import { afterEach, expect, it, vi } from "vitest";
import { memoryPreferenceStore, type PreferenceValue } from "../../platform/PreferenceStore";
import { AppFontScaleNotifier, screenWidthProvider } from "./AppFontScaleNotifier";
import { AppLocaleNotifier } from "./AppLocaleNotifier";
import { AppThemeModeNotifier } from "./AppThemeModeNotifier";
import { createContainer } from "./createContainer";
import {
  effectiveLocaleProvider,
  screenLanguageProvider,
  systemLocaleProvider,
} from "./effectiveLocaleProvider";
import { preferenceStoreProvider } from "./services";

afterEach(() => void vi.unstubAllGlobals());

function aPhone({
  stored = {},
  width = 390,
  system = "zh-CN",
}: Partial<{
  stored: Record<string, PreferenceValue>;
  width: number;
  system: string;
}>) {
  const preferences = memoryPreferenceStore(stored);
  const start = () =>
    createContainer([
      preferenceStoreProvider.provide(preferences),
      screenWidthProvider.provide(width),
      systemLocaleProvider.provide(new Intl.Locale(system)),
    ]);
  return { preferences, start };
}

it.each([
  [{ stored: { app_font_scale: 1.149 } }, "large"],
  [{ stored: { app_font_scale: 1.2 } }, "standard"],
  [{ width: 359 }, "small"],
  [{ width: 392 }, "standard"],
  [{ width: 411 }, "large"],
  [{ width: 600 }, "extraLarge"],
])("with %j, the text size is %s", (phone, scale) => {
  expect(aPhone(phone).start().get(AppFontScaleNotifier)).toBe(scale);
});

it("restores theme, text size and language after a restart", () => {
  const phone = aPhone({ system: "en-GB" });
  const app = phone.start();
  expect(app.get(AppThemeModeNotifier)).toBe("system");
  app.set(AppThemeModeNotifier, "natural");
  app.set(AppFontScaleNotifier, "extraLarge");
  app.set(AppLocaleNotifier, new Intl.Locale("zh-CN"));
  expect(app.get(screenLanguageProvider)).toBe("zh");

  const again = phone.start();
  expect(again.get(AppThemeModeNotifier)).toBe("natural");
  expect(again.get(AppFontScaleNotifier)).toBe("extraLarge");
  expect(`${again.get(AppLocaleNotifier)}`).toBe("zh-CN");

  again.set(AppLocaleNotifier, undefined);
  expect(phone.preferences.getString("app_locale_lang_code")).toBeUndefined();
  expect(phone.preferences.getString("app_locale_country_code")).toBeUndefined();
  expect(again.get(screenLanguageProvider)).toBe("en");
});

it.each([
  ["zh-TW", "zh", "zh-TW"],
  ["en-GB", "en", "en-GB"],
  ["fr-FR", "en", "en"],
])("on a phone in %s, the screens are in %s", (system, language, locale) => {
  const app = aPhone({ system }).start();
  expect(app.get(screenLanguageProvider)).toBe(language);
  expect(`${app.get(effectiveLocaleProvider)}`).toBe(locale);
});

it("falls back to English if the system's language is invalid", () => {
  vi.stubGlobal("navigator", { language: "en-US@posix" });
  expect(createContainer([]).get(systemLocaleProvider).language).toBe("en");
});

it("uses the defaults for invalid settings", () => {
  const stored = { app_locale_lang_code: "not a language", app_theme_mode: "Dark" };
  const app = aPhone({ stored }).start();
  expect(app.get(AppLocaleNotifier)).toBeUndefined();
  expect(app.get(AppThemeModeNotifier)).toBe("system");
  expect(
    `${aPhone({ stored: { app_locale_lang_code: "en", app_locale_country_code: "" } })
      .start()
      .get(AppLocaleNotifier)}`,
  ).toBe("en");
});
