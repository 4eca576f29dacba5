/** Like `fetch`, but reports the progress of an upload, which may take minutes. `fetch` cannot do that. */
export const fetchWithProgress =
  (onUploadProgress: (share: number) => void): typeof fetch =>
  (url, { method = "GET", headers, body, signal } = {}) =>
    new Promise((resolve, reject) => {
      // The request may have been cancelled while it waited for a new token or an overloaded server.
      signal?.throwIfAborted();
      const request = new XMLHttpRequest();
      request.open(method, String(url));
      for (const [name, value] of new Headers(headers)) request.setRequestHeader(name, value);
      request.responseType = "arraybuffer";
      request.upload.onprogress = ({ loaded, total }) => total > 0 && onUploadProgress(loaded / total);
      request.onload = () => {
        const responseHeaders = new Headers(
          request
            .getAllResponseHeaders()
            .trim()
            .split("\r\n")
            .map((line): [string, string] => {
              const colon = line.indexOf(":");
              return [line.slice(0, colon), line.slice(colon + 1).trim()];
            }),
        );
        resolve(new Response(request.response, { status: request.status, headers: responseHeaders }));
      };
      request.onerror = () => reject(new TypeError("The request failed"));
      request.onabort = () => reject(new DOMException("The request was cancelled", "AbortError"));
      signal?.addEventListener("abort", () => request.abort(), { once: true });
      request.send(body as XMLHttpRequestBodyInit);
    });
