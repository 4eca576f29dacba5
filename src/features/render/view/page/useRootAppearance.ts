import { useSyncExternalStore } from "react";

export interface RootAppearance {
  isDark: boolean;
  textScale: number;
  /** The colours of the theme by variable name, for documents in frames. */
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

let latest: { state: string; appearance: RootAppearance } | undefined;

/** Reading colours makes the browser compute all styles at once, so it is done once for all cards. */
function appearanceOf(state: string): RootAppearance {
  if (latest?.state === state) return latest.appearance;
  const [theme, textScale] = state.split(" ");
  const styles = getComputedStyle(document.documentElement);
  const colors = Object.fromEntries(colorNames.map((name) => [name, styles.getPropertyValue(name)]));
  latest = { state, appearance: { isDark: theme === "dark", textScale: Number(textScale), colors } };
  return latest.appearance;
}

/** The current theme and text size of the app, from the attributes of the root element. */
export const useRootAppearance = (): RootAppearance =>
  appearanceOf(useSyncExternalStore(subscribe, snapshot));
