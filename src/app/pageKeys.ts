/*
 * Makes the keys for the settings and policy documents pages.
 */
import { pageKey } from "../core/ui/Navigator";

export const settingsPage = pageKey("settings");
export const policyDocumentsPage = pageKey("policyDocuments");
