import { minPasswordLength, registerUsernamePattern } from "../../core/net/contract/account";
import type { Text } from "../../core/text/Text";
import { texts } from "./texts";

/** All functions return what is wrong with the input, or `undefined` if it is valid. */

export function validateRegisterUsername(text: string): Text | undefined {
  const username = text.trim();
  if (!username) return texts.usernameMissing;
  return registerUsernamePattern.test(username) ? undefined : texts.usernameRule;
}

/** Spaces count, since the password is sent as typed. */
export function validateRegisterPassword(password: string): Text | undefined {
  if (!password) return texts.passwordMissing;
  return password.length < minPasswordLength ? texts.passwordTooShort : undefined;
}

const maxNewPasswordLength = 30;

export function validateNewPassword(password: string): Text | undefined {
  if (!password) return texts.newPasswordMissing;
  const isFine = password.length >= minPasswordLength && password.length <= maxNewPasswordLength;
  return isFine ? undefined : texts.newPasswordLength;
}

export function validateConfirmation(again: string, password: string): Text | undefined {
  if (!again) return texts.confirmationMissing;
  return again === password ? undefined : texts.passwordsDiffer;
}
