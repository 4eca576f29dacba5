import type { Text } from "../text/Text";
import { AppToast } from "./AppToast";

/** Copies a text to the clipboard, and shows `done` or an error. Returns whether it was copied. */
export async function copyText(text: string, done?: Text): Promise<boolean> {
  try {
    await navigator.clipboard.writeText(text);
  } catch {
    AppToast.error({ zh: "无法复制到剪贴板", en: "Cannot copy to the clipboard" });
    return false;
  }
  if (done) AppToast.showSuccess(done);
  return true;
}
