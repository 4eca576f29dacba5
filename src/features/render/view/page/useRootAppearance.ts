import { useMemo, useSyncExternalStore } from "react";

export interface RootAppearance {
  isDark: boolean;
  textScale: number;
  /** The theme's colours by variable name, for a document of its own. */
  colors: Readonly<Record<string, string>>;
}

const colorNames =
  "--ink --muted --line --raised --surface --brand --brand-text --brand-soft --on-brand --success-soft --success-text --danger --danger-soft".split(
    " ",
  );

const subscribe = (listener: () => void) => {
  const observer = new MutationObserver(listener);
  observer.observe(document.documentElement, { attributeFilter: ["data-theme", "style"] });
  return () => observer.disconnect();
};

const snapshot = () => {
  const { dataset, style } = document.documentElement;
  return `${dataset.theme} ${style.getPropertyValue("--text-scale") || 1}`;
};

export const useIsDark = () =>
  useSyncExternalStore(subscribe, () => document.documentElement.dataset.theme === "dark");

/** How the app looks right now: theme and text size, as they stand on the root element. */
export function useRootAppearance(): RootAppearance {
  const state = useSyncExternalStore(subscribe, snapshot);
  return useMemo(() => {
    const [theme, textScale] = state.split(" ");
    const styles = getComputedStyle(document.documentElement);
    return {
      isDark: theme === "dark",
      textScale: Number(textScale),
      colors: Object.fromEntries(colorNames.map((name) => [name, styles.getPropertyValue(name)])),
    };
  }, [state]);
}
