import { expect, it } from "vitest";
import { cleanMediaName } from "./mediaNames";

it.each([
  ["song [live].mp3", "song _live_.mp3"],
  [`O'Brien "x" <1>.jpg`, "O_Brien _x_ _1_.jpg"],
  ["a/b\\c:d*e?f|g\n.png", "a_b_c_d_e_f_g_.png"],
  ["..", "file"],
  ["", "file"],
  [".jpg", "file.jpg"],
  ["老师的录音.m4a", "老师的录音.m4a"],
  [`${"长".repeat(200)}.jpg`, `${"长".repeat(60)}.jpg`],
])("stores the file %j as %j", (name, clean) => {
  expect(cleanMediaName(name)).toBe(clean);
});
