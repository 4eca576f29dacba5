import { pageKey } from "../../core/ui/navigator/Navigator";

export const settingsPage = pageKey("settings");
