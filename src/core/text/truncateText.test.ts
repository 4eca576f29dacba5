import { expect, it, vi } from "vitest";
import { truncateText } from "./truncateText";

it("shortens texts in browsers without `Intl.Segmenter`, too", () => {
  expect(truncateText("abc👍🏽def", 6)).toBe("abc…");
  vi.stubGlobal("Intl", { ...Intl, Segmenter: undefined });
  expect(truncateText("abcdef", 4)).toBe("abc…");
  vi.unstubAllGlobals();
});
