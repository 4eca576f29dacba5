import type { BrowserContext, Page } from "@playwright/test";

/** Opens the app as for a learner who has already seen its welcome. */
export const skipWelcome = (where: Page | BrowserContext) =>
  where.addInitScript(() => {
    // The iframes of cards have no storage.
    if (window === top) localStorage.setItem("preference.has_completed_card_onboarding", "true");
  });
