// Part of the service worker: the phone's share sheet posts a deck package here. It is kept for the page, which then
// finds it (src/features/import/useReceivedPackages.ts).
self.addEventListener("fetch", (event) => {
  const { method, url } = event.request;
  if (method !== "POST" || !new URL(url).pathname.endsWith("/shared-package")) return;
  const keep = async () => {
    const file = (await event.request.formData()).get("package");
    const cache = await caches.open("shared-package");
    await cache.put("./shared-package", new Response(file, { headers: { "X-Name": encodeURIComponent(file.name) } }));
  };
  const open = () => Response.redirect("./?shared-package", 303);
  event.respondWith(keep().then(open, open));
});
