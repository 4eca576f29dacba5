import { useCallback, useSyncExternalStore } from "react";
import { AppLogger } from "../../../../core/AppLogger";
import { useAtomValue } from "../../../../core/state/atom";
import { service } from "../../../../core/state/service";
import { mediaStoreProvider } from "../../../../core/state/services";
import type { MediaStore } from "../../../../platform/MediaStore";
import { mediaNamesOf, ownServerFile } from "./mediaReference";

const mimeTypes = new Map(
  Object.entries({
    jpg: "image/jpeg",
    jpeg: "image/jpeg",
    gif: "image/gif",
    webp: "image/webp",
    svg: "image/svg+xml",
    bmp: "image/bmp",
    png: "image/png",
  }),
);

/** Reads the file that a reference in a card means. Browsers show an SVG only with its MIME type. */
export async function readMedia(store: MediaStore, reference: string): Promise<Blob | undefined> {
  const address = ownServerFile(reference);
  if (address) return fetchFile(address);
  for (const name of mediaNamesOf(reference)) {
    const blob = await store.read(name);
    if (!blob) continue;
    const type = mimeTypes.get(name.split(".").at(-1)?.toLowerCase() ?? "");
    return type && blob.type !== type ? blob.slice(0, blob.size, type) : blob;
  }
  return undefined;
}

async function fetchFile(address: string): Promise<Blob | undefined> {
  const response = await fetch(address, { credentials: "omit" });
  return response.ok ? response.blob() : undefined;
}

interface Entry {
  /** `undefined` while the file is read, `null` if there is none. */
  url?: string | null;
  listeners: Set<() => void>;
}

/** A flipped card shows the same picture again, so the URL outlives its last view for a moment. */
const revokeAfterMs = 1000;

/** Shares one object URL per media file between all views, and revokes it after the last of them. */
export class MediaUrls {
  private readonly entries = new Map<string, Entry>();

  constructor(private readonly store: MediaStore) {}

  peek(reference: string): string | null | undefined {
    return this.entries.get(reference)?.url;
  }

  retain(reference: string, onLoaded: () => void): () => void {
    const entry = this.entries.get(reference) ?? this.load(reference);
    entry.listeners.add(onLoaded);
    return () => {
      entry.listeners.delete(onLoaded);
      if (entry.listeners.size === 0) setTimeout(() => this.release(reference, entry), revokeAfterMs);
    };
  }

  private load(reference: string): Entry {
    const entry: Entry = { listeners: new Set() };
    this.entries.set(reference, entry);
    readMedia(this.store, reference)
      .then((blob) => (blob ? URL.createObjectURL(blob) : null))
      .catch((error) => {
        AppLogger.warning(`[Media] ${reference} cannot be read`, error);
        return null;
      })
      .then((url) => {
        entry.url = url;
        for (const listener of entry.listeners) listener();
        // All views may have gone while the file was read.
        if (entry.listeners.size === 0) this.release(reference, entry);
      });
    return entry;
  }

  private release(reference: string, entry: Entry) {
    if (entry.listeners.size > 0 || entry.url === undefined) return;
    if (entry.url) URL.revokeObjectURL(entry.url);
    entry.url = null;
    if (this.entries.get(reference) === entry) this.entries.delete(reference);
  }
}

const mediaUrlsProvider = service("mediaUrlsProvider", (get) => new MediaUrls(get(mediaStoreProvider)));

/** Returns a URL for a file of the media store: `undefined` while it is read, `null` if there is none. */
export function useMediaUrl(reference: string): string | null | undefined {
  const urls = useAtomValue(mediaUrlsProvider);
  const subscribe = useCallback(
    (onLoaded: () => void) => urls.retain(reference, onLoaded),
    [urls, reference],
  );
  const peek = () => urls.peek(reference);
  return useSyncExternalStore(subscribe, peek, peek);
}
