import { useEffect, useSyncExternalStore } from "react";
import { AppFontScaleNotifier, appFontScales } from "../core/state/AppFontScaleNotifier";
import { type AppThemeMode, AppThemeModeNotifier } from "../core/state/AppThemeModeNotifier";
import { useAtomValue } from "../core/state/atom";
import { screenLanguageProvider } from "../core/state/effectiveLocaleProvider";

export type Theme = "light" | "dark" | "natural";

const systemIsDark = () => window.matchMedia("(prefers-color-scheme: dark)");

export function themeFor(mode: AppThemeMode, isSystemDark: boolean): Theme {
  if (mode === "system") return isSystemDark ? "dark" : "light";
  return mode;
}

/** Puts theme, text size, language and title on the document, for every page at once. */
export function useAppearance() {
  const mode = useAtomValue(AppThemeModeNotifier);
  const scale = useAtomValue(AppFontScaleNotifier);
  const language = useAtomValue(screenLanguageProvider);
  const isSystemDark = useSyncExternalStore(
    (listener) => {
      const query = systemIsDark();
      query.addEventListener("change", listener);
      return () => query.removeEventListener("change", listener);
    },
    () => systemIsDark().matches,
  );
  const theme = themeFor(mode, isSystemDark);

  useEffect(() => {
    const root = document.documentElement;
    root.dataset.theme = theme;
    const pageColour = getComputedStyle(root).getPropertyValue("--page");
    document.querySelector('meta[name="theme-color"]')?.setAttribute("content", pageColour);
  }, [theme]);

  useEffect(() => {
    document.documentElement.style.setProperty("--text-scale", String(appFontScales[scale]));
  }, [scale]);

  useEffect(() => {
    document.documentElement.lang = language;
    document.title = language === "zh" ? "青禾卡" : "Quorvale";
  }, [language]);
}
