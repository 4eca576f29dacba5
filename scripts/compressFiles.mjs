import { readdir, readFile, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { promisify } from "node:util";
import { gzip } from "node:zlib";

const compress = promisify(gzip);

/** Pictures, sounds and fonts are compressed already. */
const compressible = /\.(?:js|css|html|svg|json|md|txt|wasm|onnx|webmanifest)$/;

/**
 * Writes a gzip file beside each file that gets smaller. The server sends these, and compresses nothing
 * itself.
 */
export async function compressFiles(folder) {
  const files = (await readdir(folder, { recursive: true })).filter((file) => compressible.test(file));
  await Promise.all(
    files.map(async (file) => {
      const content = await readFile(join(folder, file));
      const packed = await compress(content, { level: 9 });
      if (packed.length < content.length * 0.9) await writeFile(join(folder, `${file}.gz`), packed);
    }),
  );
}
