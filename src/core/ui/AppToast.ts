import { AppLogger } from "../AppLogger";
import type { Text } from "../text/Text";

export type AppToastType = "success" | "error" | "warning" | "info";

export interface ShownToast {
  id: number;
  text: Text | string;
  type: AppToastType;
}

let shown: ShownToast | undefined;
let lastId = 0;
const listeners = new Set<() => void>();

function change(next: ShownToast | undefined) {
  shown = next;
  for (const listener of listeners) listener();
}

/** Short messages over whatever screen is open. There is one at a time; a new one takes its place at once. */
export const AppToast = {
  show(text: Text | string, type: AppToastType = "info") {
    if (listeners.size === 0) {
      AppLogger.debug(`[AppToast] 无法找到可用的 Overlay: ${JSON.stringify(text)}`);
      return;
    }
    lastId += 1;
    change({ id: lastId, text, type });
  },
  info: (text: Text | string) => AppToast.show(text),
  warning: (text: Text | string) => AppToast.show(text, "warning"),
  error: (text: Text | string) => AppToast.show(text, "error"),
  showSuccess: (text: Text | string) => AppToast.show(text, "success"),

  /** For the view: what is on screen now. */
  current: () => shown,
  subscribe(listener: () => void) {
    listeners.add(listener);
    return () => {
      listeners.delete(listener);
    };
  },
  /** Whatever is shown, or only this one: a toast that was replaced meanwhile leaves its successor alone. */
  dismiss(id = shown?.id) {
    if (shown && shown.id === id) change(undefined);
  },
};
