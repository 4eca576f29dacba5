import type { Page } from "@playwright/test";

/** Delays each request to the database, as on a slow phone. */
export const slowDatabase = (page: Page) =>
  page.evaluate(() => {
    const { postMessage } = Worker.prototype;
    Worker.prototype.postMessage = function (message: unknown) {
      setTimeout(() => postMessage.call(this, message), 300);
    };
  });
