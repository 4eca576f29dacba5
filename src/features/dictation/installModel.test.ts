import { afterEach, expect, test, vi } from "vitest";
import { installModel } from "./installModel";

afterEach(() => void vi.unstubAllGlobals());

test("does not begin a download that was cancelled while it was being prepared", async () => {
  class SilentWorker extends EventTarget {
    postMessage() {}
  }
  vi.stubGlobal("Worker", SilentWorker);
  const request = { url: "/model.zip", md5: "", dirName: "small_1", packageName: "small_1.tmp.zip" };
  const installing = installModel(request, { onMessage() {}, signal: AbortSignal.abort() });
  const outcome = installing.catch(() => "cancelled");
  expect(await Promise.race([outcome, new Promise((resolve) => setTimeout(resolve))])).toBe("cancelled");
});
