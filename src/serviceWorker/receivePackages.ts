/**
 * Receives deck packages from the phone's share sheet, and stores them for the page (`useReceivedPackages`).
 */
export function receivePackages(worker: ServiceWorkerGlobalScope) {
  worker.addEventListener("fetch", (event) => {
    const { method, url } = event.request;
    if (method !== "POST" || !new URL(url).pathname.endsWith("/shared-package")) return;
    const openApp = () => Response.redirect("./?shared-package", 303);
    event.respondWith(storePackage(event.request).then(openApp, openApp));
  });
}

async function storePackage(request: Request) {
  const file = (await request.formData()).get("package") as File;
  const cache = await caches.open("shared-package");
  const headers = { "X-Name": encodeURIComponent(file.name) };
  await cache.put("./shared-package", new Response(file, { headers }));
}
