import { expect, test } from "vitest";
import { sayPinyin } from "./sayPinyin";

test.each([
  ["Nǐ hǎo, Zhōngguó!", "ni3 hao3, zhong1guo2!"],
  ["nǚrén, lǜsè, xuésheng", "nv3ren2, lv4se4, xue2sheng5"],
  ["fāngàn xī'ān yīng'ér", "fan1gan4 xi1'an1 ying1'er2"],
  ["un café à Paris", undefined],
  ["Český ráj, Tōkyō", undefined],
  ["hé", undefined],
])("%s", (text, expected) => {
  expect(sayPinyin(text, false)).toBe(expected);
});

test("among Chinese characters, any tone mark is enough", () => {
  expect(sayPinyin("hé", true)).toBe("he2");
  expect(sayPinyin("TypeScript", true)).toBe(undefined);
});
