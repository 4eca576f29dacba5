import { expect, it, vi } from "vitest";
import { fetchWithProgress } from "./fetchWithProgress";

it("sends nothing if the request is already cancelled", async () => {
  const send = vi.fn();
  vi.stubGlobal("XMLHttpRequest", function (this: object) {
    Object.assign(this, { open() {}, upload: {}, send });
  });
  const upload = fetchWithProgress(() => {})("/upload", { signal: AbortSignal.abort() });
  expect(send).not.toHaveBeenCalled();
  await expect(upload).rejects.toThrow("aborted");
});
