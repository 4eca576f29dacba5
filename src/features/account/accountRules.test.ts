import { expect, it } from "vitest";
import { validateNewPassword, validateRegisterPassword, validateRegisterUsername } from "./accountRules";
import { texts } from "./texts";

it.each([
  ["", texts.usernameMissing],
  ["ab", texts.usernameRule],
  ["1ab", texts.usernameRule],
  ["_ab", texts.usernameRule],
  ["a-b", texts.usernameRule],
  ["小明明", texts.usernameRule],
  ["a".repeat(21), texts.usernameRule],
  ["abc", undefined],
  ["a_1", undefined],
  ["a".repeat(20), undefined],
  [" anna ", undefined],
])("checks the name %j: %j", (name, problem) => {
  expect(validateRegisterUsername(name)).toBe(problem);
});

it("counts the characters of a password", () => {
  expect(validateRegisterPassword("      ")).toBeUndefined();
  expect(validateRegisterPassword("12345")).toBe(texts.passwordTooShort);
  expect(validateNewPassword("1".repeat(30))).toBeUndefined();
  expect(validateNewPassword("1".repeat(31))).toBe(texts.newPasswordLength);
});
