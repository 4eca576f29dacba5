/*
 * Defines the key of the page with the speech settings.
 */
import { pageKey } from "../../core/ui/navigator/Navigator";

export const ttsSettingsPage = pageKey("ttsSettings");
