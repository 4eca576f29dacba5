import { useSyncExternalStore } from "react";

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

let latest: { state: string; appearance: RootAppearance } | undefined;

/** Reading colours makes the browser style the page at once, so it is done once for all cards. */
function appearanceOf(state: string): RootAppearance {
  if (latest?.state === state) return latest.appearance;
  const [theme, textScale] = state.split(" ");
  const styles = getComputedStyle(document.documentElement);
  const colors = Object.fromEntries(colorNames.map((name) => [name, styles.getPropertyValue(name)]));
  latest = { state, appearance: { isDark: theme === "dark", textScale: Number(textScale), colors } };
  return latest.appearance;
}

/** How the app looks right now: theme and text size, as they stand on the root element. */
export const useRootAppearance = (): RootAppearance =>
  appearanceOf(useSyncExternalStore(subscribe, snapshot));
