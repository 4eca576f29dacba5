/** Timeout for the start of the response and for each part of it. A dead connection reports no error. */
const timeoutMs = 30_000;

/**
 * A download cache for files of many megabytes, which are not part of the app. They are downloaded when they
 * are needed, and then available offline. Changed files have new URLs, and their old versions are deleted.
 */
export function downloadCache(cacheName: string, urls: readonly string[]) {
  async function open(): Promise<Cache> {
    const cache = await caches.open(cacheName);
    const present = urls.map((url) => new URL(url, location.href).href);
    for (const { url } of await cache.keys()) if (!present.includes(url)) await cache.delete(url);
    return cache;
  }

  return {
    /** The files that are not cached yet. */
    async missing(): Promise<readonly string[]> {
      const cache = await open();
      const kept = await Promise.all(urls.map((url) => cache.match(url)));
      return urls.filter((_, index) => !kept[index]);
    },

    /** Reads a file from the cache, or downloads it. `onReceived` gets the size of each part, in bytes. */
    async read(
      url: string,
      { onReceived, signal }: { onReceived?: (bytes: number) => void; signal?: AbortSignal } = {},
    ): Promise<Response> {
      const cache = await open();
      const kept = await cache.match(url);
      if (kept) return kept;
      signal?.throwIfAborted();
      const download = new AbortController();
      const stop = () => download.abort();
      signal?.addEventListener("abort", stop, { once: true });
      let silence = setTimeout(stop, timeoutMs);
      try {
        const response = await fetch(url, { signal: download.signal });
        // A proxy may respond with an HTML page.
        const isPage = response.headers.get("content-type")?.startsWith("text/html");
        if (!response.ok || !response.body || isPage)
          throw new Error(`${url} could not be downloaded: ${response.status}`);
        const counted = response.body.pipeThrough(
          new TransformStream<Uint8Array, Uint8Array>({
            transform(piece, controller) {
              clearTimeout(silence);
              silence = setTimeout(stop, timeoutMs);
              onReceived?.(piece.length);
              controller.enqueue(piece);
            },
          }),
        );
        await cache.put(url, new Response(counted, { headers: response.headers }));
        return (await cache.match(url))!;
      } finally {
        clearTimeout(silence);
        signal?.removeEventListener("abort", stop);
      }
    },
  };
}
