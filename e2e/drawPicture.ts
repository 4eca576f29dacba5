import type { Page } from "@playwright/test";

/** Draws words on a picture as large as a phone's photos. */
export async function drawPicture(
  page: Page,
  words: readonly [text: string, x: number, y: number][],
  size = 300,
) {
  const bytes = await page.evaluate(
    async ({ words, size }) => {
      const canvas = new OffscreenCanvas(4000, 3000);
      const context = canvas.getContext("2d")!;
      context.fillStyle = "#e8f1ee";
      context.fillRect(0, 0, 4000, 3000);
      context.fillStyle = "#1d3557";
      context.font = `${size}px sans-serif`;
      for (const [text, x, y] of words) context.fillText(text, x, y);
      return [...new Uint8Array(await (await canvas.convertToBlob({ type: "image/jpeg" })).arrayBuffer())];
    },
    { words, size },
  );
  return Buffer.from(bytes);
}
