import { atom } from "./atom";
import { service } from "./service";
import { storedSetting } from "./storedSetting";

/** Factors for the size of all text. */
export const appFontScales = { small: 0.9, standard: 1, large: 1.15, extraLarge: 1.3 } as const;

export type AppFontScale = keyof typeof appFontScales;

/** The width of the screen in portrait mode, in CSS pixels. `undefined` if there is no screen. */
export const screenWidthProvider = service<number | undefined>("screenWidthProvider", () =>
  globalThis.screen ? Math.min(innerWidth, screen.width, screen.height) : undefined,
);

function scaleForWidth(width: number | undefined): AppFontScale {
  if (width === undefined) return "standard";
  if (width < 360) return "small";
  if (width <= 410) return "standard";
  return width < 600 ? "large" : "extraLarge";
}

const key = "app_font_scale";
const names = Object.keys(appFontScales) as AppFontScale[];

const chosenFontScale = storedSetting<AppFontScale | undefined>({
  read: (store) => {
    const factor = store.getNumber(key);
    if (factor === undefined) return undefined;
    return names.find((name) => Math.abs(appFontScales[name] - factor) < 0.01) ?? "standard";
  },
  write: (store, scale) => {
    if (scale) store.set(key, appFontScales[scale]);
  },
});

export const AppFontScaleNotifier = atom(
  (get) => get(chosenFontScale) ?? scaleForWidth(get(screenWidthProvider)),
  (_get, set, scale: AppFontScale) => set(chosenFontScale, scale),
);
