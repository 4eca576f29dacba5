import type { Text } from "../text/Text";
import { AppToast } from "./AppToast";

/** Puts a text on the phone's clipboard, and says what came of it. True when it is there. */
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
