import { AppLogger } from "../../../core/AppLogger";
import { troubleOf } from "../../../core/db/engine/DatabaseError";
import type { StoredMedia } from "../../../core/db/storedMedia";
import { isPlainFileName, numberedName } from "../../../core/text/mediaNames";
import { sha1 } from "../../../core/text/sha1";
import type { MediaBatch } from "../../../platform/MediaPacks";
import type { MediaStore } from "../../../platform/MediaStore";
import { isLost } from "../read/isLost";
import type { PackageArchive } from "../read/PackageArchive";
import { type PackageLayout, readMediaFile } from "../read/readPackageLayout";

type Bytes = Uint8Array<ArrayBuffer>;

export interface CopiedMedia {
  readonly stored: readonly StoredMedia[];
  /** The numbers of files whose name another file had, by that name. */
  readonly numbers: ReadonlyMap<string, number>;
  /** Files that could not be taken over, by name. */
  readonly missing: readonly string[];
}

interface CopyOptions {
  /** What the collection has. */
  readonly present: MediaStore;
  /** The SHA-1 of its files, as far as it is known. */
  readonly checksums: ReadonlyMap<string, string>;
  readonly batch: MediaBatch;
  readonly onCopied: () => void | Promise<void>;
}

/** Brings in the media of a package. A file that the collection has already, byte for byte, is used again. */
export async function copyMedia(
  archive: PackageArchive,
  layout: PackageLayout,
  { present, checksums, batch, onCopied }: CopyOptions,
): Promise<CopiedMedia> {
  // Cards find a file however its accents are spelled, so two names may not differ in that alone.
  const taken = new Map((await present.names()).map((name) => [name.normalize(), name]));
  const known = new Map(checksums);
  const stored: StoredMedia[] = [];
  const numbers = new Map<string, number>();
  const missing: string[] = [];

  async function isSame(fname: string, csum: string): Promise<boolean> {
    // An app that was killed at the end of an import may have left the file without its checksum.
    const file = known.has(fname) ? undefined : await present.read(fname);
    if (file) known.set(fname, await sha1(new Uint8Array(await file.arrayBuffer())));
    return known.get(fname) === csum;
  }

  async function copy(name: string, content: Bytes) {
    const csum = await sha1(content);
    let number = 0;
    const candidate = () => (number === 0 ? name : numberedName(name, number));
    const taker = () => taken.get(candidate().normalize());
    for (let other = taker(); other !== undefined && !(await isSame(other, csum)); other = taker())
      number += 1;
    const fname = taker() ?? candidate();
    if (!taker()) await batch.add(fname, content);
    taken.set(fname.normalize(), fname);
    known.set(fname, csum);
    if (number > 0) numbers.set(name, number);
    stored.push({ fname, csum, size: content.length });
  }

  for (const file of layout.media) {
    const { name } = file;
    try {
      if (!isPlainFileName(name)) throw new Error("This is not the name of a file in the media folder");
      await copy(name, await readMediaFile(archive, layout, file));
    } catch (error) {
      // One file that cannot be read is left out; a full disk or a lost package ends the import.
      if (troubleOf(error) === "full" || isLost(error)) throw error;
      AppLogger.warning(`[Import] The media file ${name} is left out`, error);
      missing.push(name);
    }
    await onCopied();
  }
  return { stored, numbers, missing };
}
