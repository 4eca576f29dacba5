import { randomUUID } from "node:crypto";
import { mkdir, readdir, rename, rm, stat, utimes, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { fileIfThere } from "../frame/fileIfThere";

/** What was said, by the digest of what was asked. What nobody asked for longest makes room for the new. */
export class SpeechFiles {
  /** Since there was last a look at the whole folder. The first file is reason enough for one. */
  private written = Number.POSITIVE_INFINITY;

  constructor(
    private readonly folder: string,
    /** In bytes. */
    private readonly largest = 512 * 1024 * 1024,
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
    // Written aside first: whoever looks meanwhile finds the whole of it or nothing.
    const aside = join(this.folder, randomUUID());
    await writeFile(aside, sound);
    await rename(aside, join(this.folder, digest));
    this.written += sound.length;
    if (this.written > this.largest / 10) await this.makeRoom();
  }

  /** Leaves a tenth free, so that there is no need to look at each new file. */
  private async makeRoom() {
    this.written = 0;
    const files = await Promise.all(
      (await readdir(this.folder)).map(async (name) => {
        const file = join(this.folder, name);
        const found = await stat(file).catch(() => undefined);
        return { file, size: found?.size ?? 0, usedAt: found?.mtimeMs ?? 0 };
      }),
    );
    let room = this.largest * 0.9;
    for (const { file, size } of files.sort((a, b) => b.usedAt - a.usedAt)) {
      room -= size;
      if (room < 0) await rm(file, { force: true });
    }
  }
}
