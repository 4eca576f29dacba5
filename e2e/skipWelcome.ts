import type { BrowserContext, Page } from "@playwright/test";

/** The app opens as for a learner who has seen its welcome. */
export const skipWelcome = (where: Page | BrowserContext) =>
  where.addInitScript(() => {
    // The frame of a card has no storage.
    if (window === top) localStorage.setItem("preference.has_completed_card_onboarding", "true");
  });
