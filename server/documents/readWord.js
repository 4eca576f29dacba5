import mammoth from "mammoth";
import { openZip } from "./openZip.js";
import { readHtml } from "./readHtml.js";

export async function* readWord(bytes) {
  // It unpacks everything at once, so what is too large is found before.
  await (await openZip(bytes)).close();
  const { value } = await mammoth.convertToHtml(
    { buffer: Buffer.from(bytes) },
    { convertImage: mammoth.images.imgElement(async () => ({ src: "" })) },
  );
  yield* readHtml(value);
}
