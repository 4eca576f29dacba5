import { storedSetting } from "./storedSetting";

export const appThemeModes = ["light", "dark", "natural", "system"] as const;

export type AppThemeMode = (typeof appThemeModes)[number];

const key = "app_theme_mode";

export const AppThemeModeNotifier = storedSetting<AppThemeMode>({
  read: (store) => appThemeModes.find((mode) => mode === store.getString(key)) ?? "system",
  write: (store, mode) => store.set(key, mode),
});
