import type { Page } from "@playwright/test";

/** A phone's keyboard. It composes each word, and may replace it until it commits it. */
export async function phoneKeyboard(page: Page) {
  const session = await page.context().newCDPSession(page);
  return {
    compose: (text: string) =>
      session.send("Input.imeSetComposition", {
        text,
        selectionStart: text.length,
        selectionEnd: text.length,
      }),
    commit: (text: string) => session.send("Input.insertText", { text }),
  };
}
