import { AppLogger } from "../../../core/AppLogger";
import { databaseErrorKind } from "../../../core/db/engine/DatabaseError";
import type { StoredMedia } from "../../../core/db/storedMedia";
import { isPlainFileName, numberedName } from "../../../core/text/mediaNames";
import { sha1 } from "../../../core/text/sha1";
import type { MediaBatch } from "../../../platform/MediaPacks";
import type { MediaStore } from "../../../platform/MediaStore";
import { isFileGone } from "../read/isFileGone";
import type { PackageArchive } from "../read/PackageArchive";
import { type PackageLayout, readMediaFile } from "../read/readPackageLayout";

type Bytes = Uint8Array<ArrayBuffer>;

export interface CopiedMedia {
  readonly stored: readonly StoredMedia[];
  /** The number that was added to each file whose name was taken, by its old name. */
  readonly numbers: ReadonlyMap<string, number>;
  /** The names of files that could not be imported. */
  readonly missing: readonly string[];
}

interface CopyOptions {
  /** The collection's media. */
  readonly collectionMedia: MediaStore;
  /** The known SHA-1 checksums of the collection's files, by name. */
  readonly checksums: ReadonlyMap<string, string>;
  readonly batch: MediaBatch;
  readonly onCopied: () => void | Promise<void>;
}

/**
 * Imports the media of a package. If the collection has the same file under this name, that one is reused. If
 * it has another file, the name gets a number.
 */
export async function copyMedia(
  archive: PackageArchive,
  layout: PackageLayout,
  { collectionMedia, checksums, batch, onCopied }: CopyOptions,
): Promise<CopiedMedia> {
  // Normalized: cards find a file however its accents are encoded, so names must differ in more than that.
  const storedNames = new Map((await collectionMedia.names()).map((name) => [name.normalize(), name]));
  const checksumByName = new Map(checksums);
  const stored: StoredMedia[] = [];
  const numbers = new Map<string, number>();
  const missing: string[] = [];

  async function hasChecksum(fname: string, csum: string): Promise<boolean> {
    // If the app was killed at the end of an import, a file may lack its checksum.
    const file = checksumByName.has(fname) ? undefined : await collectionMedia.read(fname);
    if (file) checksumByName.set(fname, await sha1(new Uint8Array(await file.arrayBuffer())));
    return checksumByName.get(fname) === csum;
  }

  async function copy(name: string, content: Bytes) {
    const csum = await sha1(content);
    let number = 0;
    let freeName = name;
    let existingName = storedNames.get(name.normalize());
    while (existingName !== undefined && !(await hasChecksum(existingName, csum))) {
      number += 1;
      freeName = numberedName(name, number);
      existingName = storedNames.get(freeName.normalize());
    }
    if (existingName === undefined) await batch.add(freeName, content);
    const fname = existingName ?? freeName;
    storedNames.set(fname.normalize(), fname);
    checksumByName.set(fname, csum);
    if (number > 0) numbers.set(name, number);
    stored.push({ fname, csum, size: content.length });
  }

  for (const file of layout.media) {
    const { name } = file;
    try {
      if (!isPlainFileName(name)) throw new Error("Invalid name for a media file");
      await copy(name, await readMediaFile(archive, layout, file));
    } catch (error) {
      // A single unreadable file is skipped. A full disk or a missing package aborts the import.
      if (databaseErrorKind(error) === "full" || isFileGone(error)) throw error;
      AppLogger.warning(`[Import] Could not import the media file ${name}`, error);
      missing.push(name);
    }
    await onCopied();
  }
  return { stored, numbers, missing };
}
