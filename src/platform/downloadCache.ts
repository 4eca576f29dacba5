/** Timeout for the start of the response and for each part of it. A dead connection reports no error. */
const timeoutMs = 30_000;

/**
 * A download cache for files of many megabytes, which are not part of the app. They are downloaded when they
 * are needed, and then available offline. Changed files have new URLs, and their old versions are deleted.
 */
export function downloadCache(cacheName: string, urls: readonly string[]) {
  async function open(): Promise<Cache> {
    const cache = await caches.open(cacheName);
    const currentUrls = urls.map((url) => new URL(url, location.href).href);
    for (const { url } of await cache.keys()) if (!currentUrls.includes(url)) await cache.delete(url);
    return cache;
  }

  return {
    /** The files that are not cached yet. */
    async missing(): Promise<readonly string[]> {
      const cache = await open();
      const cachedFiles = await Promise.all(urls.map((url) => cache.match(url)));
      return urls.filter((_, index) => !cachedFiles[index]);
    },

    /** Reads a file from the cache, or downloads it. `onReceived` gets the size of each part, in bytes. */
    async read(
      url: string,
      { onReceived, signal }: { onReceived?: (bytes: number) => void; signal?: AbortSignal } = {},
    ): Promise<Response> {
      const cache = await open();
      const cachedFile = await cache.match(url);
      if (cachedFile) return cachedFile;
      signal?.throwIfAborted();
      const download = new AbortController();
      const stop = () => download.abort();
      signal?.addEventListener("abort", stop, { once: true });
      let timeout = setTimeout(stop, timeoutMs);
      try {
        const response = await fetch(url, { signal: download.signal });
        // A proxy may respond with an HTML page.
        const isPage = response.headers.get("content-type")?.startsWith("text/html");
        if (!response.ok || !response.body || isPage)
          throw new Error(`${url} could not be downloaded: ${response.status}`);
        const content = response.body.pipeThrough(
          new TransformStream<Uint8Array, Uint8Array>({
            transform(piece, controller) {
              clearTimeout(timeout);
              timeout = setTimeout(stop, timeoutMs);
              onReceived?.(piece.length);
              controller.enqueue(piece);
            },
          }),
        );
        await cache.put(url, new Response(content, { headers: response.headers }));
        return (await cache.match(url))!;
      } catch (error) {
        // The files that did fit would take the last space on the phone, and no review could be stored.
        if ((error as Error).name === "QuotaExceededError") await caches.delete(cacheName);
        throw error;
      } finally {
        clearTimeout(timeout);
        signal?.removeEventListener("abort", stop);
      }
    },
  };
}
