import { asDataUri } from "../../platform/asDataUri";

/** Sharp on the largest tile. Drawings and small pictures stay as they are. */
const height = 160;
const smallFile = 16 * 1024;

/** A deck's picture as an address that holds it: the deck is known by it without a network, too. */
export async function readCover(address: string): Promise<string> {
  const answer = await fetch(address, { signal: AbortSignal.timeout(20_000) });
  if (!answer.ok) throw new Error(`No picture: ${answer.status}`);
  const file = await answer.blob();
  if (file.size <= smallFile) return asDataUri(file);
  const bitmap = await createImageBitmap(file, { resizeHeight: height, resizeQuality: "high" });
  const canvas = new OffscreenCanvas(bitmap.width, bitmap.height);
  canvas.getContext("2d")!.drawImage(bitmap, 0, 0);
  bitmap.close();
  return asDataUri(await canvas.convertToBlob({ type: "image/webp", quality: 0.85 }));
}
