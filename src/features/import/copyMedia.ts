import { decompress } from "fzstd";
import { troubleOf } from "../../core/db/DatabaseError";
import { isPlainFileName } from "../../core/text/fileNames";
import type { MediaStore } from "../../platform/MediaStore";
import type { PackageArchive } from "./PackageArchive";
import type { PackageLayout, PackageMedia } from "./readPackageLayout";
import { numberedName } from "./renameMedia";

type Bytes = Uint8Array<ArrayBuffer>;

export interface StoredMedia {
  readonly fname: string;
  /** SHA-1, in lower-case hexadecimal. */
  readonly csum: string;
  readonly size: number;
}

export interface CopiedMedia {
  readonly stored: readonly StoredMedia[];
  /** The numbers of files whose name another file had, by that name. */
  readonly numbers: ReadonlyMap<string, number>;
  /** Files that could not be taken over, by name. */
  readonly missing: readonly string[];
  /** Removes what was written. */
  undo(): Promise<void>;
}

const filesAtOnce = 16;
const bytesAtOnce = 32 * 1024 * 1024;

/** Brings the media of a package into the media folder. A file that is already there, byte for byte, is used again. */
export async function copyMedia(
  archive: PackageArchive,
  { media, isZstd }: PackageLayout,
  store: MediaStore,
  { onCopied, signal }: { onCopied: () => void | Promise<void>; signal: AbortSignal },
): Promise<CopiedMedia> {
  const taken = new Set(await store.names());
  const written: string[] = [];
  const stored: StoredMedia[] = [];
  const numbers = new Map<string, number>();
  const missing: string[] = [];
  const running = new Set<Promise<void>>();
  let waitingBytes = 0;
  let failure: unknown;

  async function keep({ name }: PackageMedia, content: Bytes) {
    for (let number = 0; ; number += 1) {
      const candidate = number === 0 ? name : numberedName(name, number);
      const isFree = !taken.has(candidate);
      if (!isFree && !(await isSameFile(await store.read(candidate), content))) continue;
      if (isFree) {
        taken.add(candidate);
        written.push(candidate);
        await store.write(candidate, content);
      }
      if (number > 0) numbers.set(name, number);
      stored.push({ fname: candidate, csum: await sha1(content), size: content.length });
      return;
    }
  }

  /** One file that cannot be read or stored is left out; a full disk or a lost package ends the import. */
  function giveUp({ name }: PackageMedia, error: unknown) {
    if (troubleOf(error) === "full" || isLost(error)) failure ??= error;
    else {
      console.warn(`[Import] The media file ${name} is left out`, error);
      missing.push(name);
    }
  }

  async function undo() {
    await Promise.all(running);
    for (const name of written) await store.remove(name);
  }

  try {
    for (const file of media) {
      signal.throwIfAborted();
      try {
        if (!isPlainFileName(file.name))
          throw new Error("Its name is not that of a file in the media folder");
        const packed = await archive.read(file.member);
        const content = isZstd ? (decompress(packed, new Uint8Array(file.size)) as Bytes) : packed;
        waitingBytes += content.length;
        const task = keep(file, content)
          .catch((error) => giveUp(file, error))
          .finally(() => {
            waitingBytes -= content.length;
            running.delete(task);
          });
        running.add(task);
      } catch (error) {
        giveUp(file, error);
      }
      while (running.size >= filesAtOnce || waitingBytes > bytesAtOnce) await Promise.race(running);
      if (failure) throw failure;
      await onCopied();
    }
    await Promise.all(running);
    if (failure) throw failure;
  } catch (error) {
    await undo();
    throw error;
  }
  return { stored, numbers, missing, undo };
}

async function isSameFile(stored: Blob | undefined, content: Bytes): Promise<boolean> {
  if (stored?.size !== content.length) return false;
  const bytes = new Uint8Array(await stored.arrayBuffer());
  return bytes.every((byte, index) => byte === content[index]);
}

async function sha1(content: Bytes): Promise<string> {
  const digest = new Uint8Array(await crypto.subtle.digest("SHA-1", content));
  return Array.from(digest, (byte) => byte.toString(16).padStart(2, "0")).join("");
}

/** The file that was picked is no longer there, or has changed. */
export function isLost(error: unknown): boolean {
  return error instanceof DOMException && ["NotReadableError", "NotFoundError"].includes(error.name);
}
