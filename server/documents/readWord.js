import mammoth from "mammoth";
import { openZip } from "./openZip.js";
import { readHtml } from "./readHtml.js";

export async function* readWord(bytes) {
  const zip = await openZip(bytes);
  await zip.check();
  await zip.close();
  const { value } = await mammoth.convertToHtml(
    { buffer: Buffer.from(bytes) },
    { convertImage: mammoth.images.imgElement(async () => ({ src: "" })) },
  );
  yield* readHtml(value);
}
