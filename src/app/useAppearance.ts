import { useLayoutEffect, useSyncExternalStore } from "react";
import { AppFontScaleNotifier, appFontScales } from "../core/state/AppFontScaleNotifier";
import { type AppThemeMode, AppThemeModeNotifier } from "../core/state/AppThemeModeNotifier";
import { useAtomValue } from "../core/state/atom";
import { screenLanguageProvider } from "../core/state/effectiveLocaleProvider";

type Theme = "light" | "dark" | "natural";

const systemIsDark = () => window.matchMedia("(prefers-color-scheme: dark)");

function themeFor(mode: AppThemeMode, isSystemDark: boolean): Theme {
  if (mode === "system") return isSystemDark ? "dark" : "light";
  return mode;
}

/** Applies theme, text size, language and title to the document, before the next paint. */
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

  useLayoutEffect(() => {
    const root = document.documentElement;
    root.dataset.theme = theme;
    const pageColour = getComputedStyle(root).getPropertyValue("--page");
    document.querySelector('meta[name="theme-color"]')?.setAttribute("content", pageColour);
  }, [theme]);

  useLayoutEffect(() => {
    document.documentElement.style.setProperty("--text-scale", String(appFontScales[scale]));
  }, [scale]);

  useLayoutEffect(() => {
    document.documentElement.lang = language;
    document.title = language === "zh" ? "青禾卡" : "Quorvale";
  }, [language]);
}
