import type { Page } from "@playwright/test";

/** Waits until the card editor has stored a draft with this text, which then survives a killed app. */
export const waitForDraft = (page: Page, text: string) =>
  page.waitForFunction((text) => localStorage.getItem("preference.card_drafts")?.includes(text), text);
