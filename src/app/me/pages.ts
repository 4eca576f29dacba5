/*
 * Defines the key that names one page to the navigator.
 */
import { pageKey } from "../../core/ui/navigator/Navigator";

export const accountProfilePage = pageKey("accountProfile");
