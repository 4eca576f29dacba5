/** A dead network says nothing. So long may the answer take to begin, and each piece of it to follow. */
const silenceMs = 30_000;

/**
 * Files of many megabytes: no part of the app's own, they come when somebody needs them, and are kept for times without a
 * network. A new version has new addresses for what has changed, and takes the place of the one before.
 */
export function largeFiles(cacheName: string, urls: readonly string[]) {
  async function open(): Promise<Cache> {
    const cache = await caches.open(cacheName);
    const present = urls.map((url) => new URL(url, location.href).href);
    for (const { url } of await cache.keys()) if (!present.includes(url)) await cache.delete(url);
    return cache;
  }

  return {
    /** Those that are still to come. */
    async missing(): Promise<readonly string[]> {
      const cache = await open();
      const kept = await Promise.all(urls.map((url) => cache.match(url)));
      return urls.filter((_, index) => !kept[index]);
    },

    /** Out of what is kept, or else from the server. `onReceived` hears of each piece, in bytes. */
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
      let silence = setTimeout(stop, silenceMs);
      try {
        const response = await fetch(url, { signal: download.signal });
        // A proxy may answer with a page of its own.
        const isPage = response.headers.get("content-type")?.startsWith("text/html");
        if (!response.ok || !response.body || isPage)
          throw new Error(`${url} did not come: ${response.status}`);
        const counted = response.body.pipeThrough(
          new TransformStream<Uint8Array, Uint8Array>({
            transform(piece, controller) {
              clearTimeout(silence);
              silence = setTimeout(stop, silenceMs);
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
