import { afterEach, expect, it, vi } from "vitest";
import { serverOrigin } from "../../../../core/net/serverPaths";
import { memoryMediaStore } from "../../../../platform/MediaStore";
import { classifyInlineImage, mediaNamesOf } from "./mediaReference";
import { MediaUrls, readMedia } from "./mediaUrls";

afterEach(() => vi.restoreAllMocks());

it.each([
  ["a cat.png", "a cat.png"],
  ["a%20cat.png", "a cat.png"],
  ["50% off.png", "50% off.png"],
  ["caf\u00e9.png", "cafe\u0301.png"],
  ["cafe%CC%81 [1].png", "caf\u00e9 [1].png"],
  ["media/a%20cat.png?size=2", "a cat.png"],
  ["file:///data/user/0/app/collection.media/a cat.png", "a cat.png"],
])("finds the file name for %s", (reference, name) => {
  expect(mediaNamesOf(reference)).toContain(name);
});

it("never returns a path outside the media store", () => {
  for (const reference of ["../../settings", "/etc/passwd", "..", "..%2F..%2Fsettings", "C:\\boot.ini", ""]) {
    expect(mediaNamesOf(reference).filter((name) => /[/\\]|^\.*$/.test(name))).toEqual([]);
  }
});

it("fetches files from the app's own server, and treats all others as remote", async () => {
  vi.stubGlobal("fetch", async (address: string) => new Response(address));
  const own = `${serverOrigin}/uploads/market/3/lake.png`;
  const others = ["https://other.test/uploads/lake.png", `${serverOrigin}/uploads/../api/v1/app`];
  expect(await (await readMedia(memoryMediaStore(), own))?.text()).toBe(own);
  expect([own, ...others].map(classifyInlineImage)).toEqual(["localFile", "remote", "remote"]);
  vi.unstubAllGlobals();
});

it("sets the MIME type that browsers need to show an SVG", async () => {
  const store = memoryMediaStore({ "map.svg": new Blob(["<svg/>"]) });
  expect((await readMedia(store, "map.svg"))?.type).toBe("image/svg+xml");
});

it("shares one object URL between all views of a picture, and revokes it after the last", async () => {
  vi.useFakeTimers();
  const revoke = vi.spyOn(URL, "revokeObjectURL");
  const urls = new MediaUrls(memoryMediaStore({ "cat.png": new Blob(["cat"]) }));
  const loaded = vi.fn();
  const releaseFront = urls.retain("cat.png", loaded);
  await vi.advanceTimersByTimeAsync(1);
  expect(loaded).toHaveBeenCalledOnce();
  const url = urls.peek("cat.png");
  expect(url).toMatch(/^blob:/);

  releaseFront();
  const releaseBack = urls.retain("cat.png", () => {});
  await vi.advanceTimersByTimeAsync(5000);
  expect(urls.peek("cat.png")).toBe(url);
  expect(revoke).not.toHaveBeenCalled();

  releaseBack();
  await vi.advanceTimersByTimeAsync(5000);
  expect(revoke).toHaveBeenCalledWith(url);
  expect(urls.peek("cat.png")).toBeUndefined();
  vi.useRealTimers();
});
