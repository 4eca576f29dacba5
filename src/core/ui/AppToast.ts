import { AppLogger } from "../AppLogger";
import type { Text } from "../text/Text";

export type AppToastType = "success" | "error" | "warning" | "info";

export interface ShownToast {
  id: number;
  text: Text | string;
  type: AppToastType;
}

let currentToast: ShownToast | undefined;
let lastId = 0;
const listeners = new Set<() => void>();

function change(next: ShownToast | undefined) {
  currentToast = next;
  for (const listener of listeners) listener();
}

/** Short messages above all screens. A new one replaces the current one at once. */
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

  /** The current toast, for `ToastHost`. */
  current: () => currentToast,
  subscribe(listener: () => void) {
    listeners.add(listener);
    return () => {
      listeners.delete(listener);
    };
  },
  /** Closes the current toast. With an id, it leaves another toast that has replaced it. */
  dismiss(id = currentToast?.id) {
    if (currentToast && currentToast.id === id) change(undefined);
  },
};
