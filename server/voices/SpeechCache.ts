import { randomUUID } from "node:crypto";
import { mkdir, readdir, rename, rm, stat, utimes, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { fileIfThere } from "../core/fileIfThere";

/** LRU cache on disk for synthesized speech. The key is a digest of the request. */
export class SpeechCache {
  /** Bytes written since the last cleanup. At first infinite, so that the first file causes one. */
  private bytesSinceCleanup = Number.POSITIVE_INFINITY;

  constructor(
    private readonly folder: string,
    /** In bytes. */
    private readonly maxBytes = 512 * 1024 * 1024,
  ) {}

  async has(digest: string): Promise<boolean> {
    const file = join(this.folder, digest);
    const found = await stat(file).catch(() => undefined);
    if (!found?.size) return false;
    const now = new Date();
    await utimes(file, now, now).catch(() => {});
    return true;
  }

  async read(digest: string): Promise<Blob | undefined> {
    if (!/^[0-9a-f]{64}$/.test(digest)) return undefined;
    return fileIfThere(join(this.folder, digest));
  }

  async keep(digest: string, sound: Uint8Array) {
    await mkdir(this.folder, { recursive: true });
    // Written to a temporary file first, so that readers never see an incomplete one.
    const temporary = join(this.folder, randomUUID());
    await writeFile(temporary, sound);
    await rename(temporary, join(this.folder, digest));
    this.bytesSinceCleanup += sound.length;
    if (this.bytesSinceCleanup > this.maxBytes / 10) await this.cleanUp();
  }

  /** Deletes the least recently used files, until a tenth is free: not every new file causes a cleanup. */
  private async cleanUp() {
    this.bytesSinceCleanup = 0;
    const files = await Promise.all(
      (await readdir(this.folder)).map(async (name) => {
        const file = join(this.folder, name);
        const found = await stat(file).catch(() => undefined);
        return { file, size: found?.size ?? 0, usedAt: found?.mtimeMs ?? 0 };
      }),
    );
    let freeBytes = this.maxBytes * 0.9;
    for (const { file, size } of files.sort((a, b) => b.usedAt - a.usedAt)) {
      freeBytes -= size;
      if (freeBytes < 0) await rm(file, { force: true });
    }
  }
}
