import { type ReactNode, useEffect, useState, useSyncExternalStore } from "react";
import CheckIcon from "~icons/material-symbols/check-circle-rounded";
import ErrorIcon from "~icons/material-symbols/error-outline-rounded";
import InfoIcon from "~icons/material-symbols/info-outline-rounded";
import WarningIcon from "~icons/material-symbols/warning-rounded";
import { AppToast, type AppToastType, type ShownToast } from "./AppToast";
import { heightOfBottomControls, listenToBottomControls } from "./bottomControls";
import { useText } from "./useText";

/** Dark enough for white text. */
const looks: Record<AppToastType, { colour: string; Icon: typeof CheckIcon }> = {
  success: { colour: "#15803d", Icon: CheckIcon },
  error: { colour: "#dc2626", Icon: ErrorIcon },
  warning: { colour: "#b45309", Icon: WarningIcon },
  info: { colour: "#1a1d2e", Icon: InfoIcon },
};

const minMs = 2000;
const leaveMs = 250;

/** How long a toast stays: an error with advice takes longer to read than "Saved". */
function readingMs(text: string): number {
  const hanCount = text.match(/\p{Script=Han}/gu)?.length ?? 0;
  return Math.max(minMs, hanCount * 150 + (text.length - hanCount) * 60);
}

/** Shows the toasts of `AppToast`. */
export function ToastHost() {
  const toast = useSyncExternalStore(AppToast.subscribe, AppToast.current);
  return (
    <div aria-live="polite">
      {toast && (
        <AboveControls>
          <AppToastView key={toast.id} toast={toast} />
        </AboveControls>
      )}
    </div>
  );
}

/** Places toasts above the controls at the bottom. Only rendered with a toast, since measuring is slow. */
function AboveControls({ children }: { children: ReactNode }) {
  const controlsHeight = useSyncExternalStore(listenToBottomControls, heightOfBottomControls);
  return (
    <div
      className="pointer-events-none fixed inset-x-0 z-50 flex justify-center"
      style={{ bottom: Math.max(48, controlsHeight + 12) }}
    >
      {children}
    </div>
  );
}

function AppToastView({ toast: { id, text, type } }: { toast: ShownToast }) {
  const say = useText();
  const [isShown, setShown] = useState(false);
  const message = typeof text === "string" ? text : say(text);
  const stayMs = readingMs(message);
  useEffect(() => {
    const enter = requestAnimationFrame(() => setShown(true));
    const leave = setTimeout(() => setShown(false), stayMs);
    const end = setTimeout(() => AppToast.dismiss(id), stayMs + leaveMs);
    return () => {
      cancelAnimationFrame(enter);
      clearTimeout(leave);
      clearTimeout(end);
    };
  }, [id, stayMs]);
  const { colour, Icon } = looks[type];
  return (
    <div
      className="flex max-w-[calc(100vw-4rem)] items-center gap-2 rounded-3xl px-4 py-2.5 text-white shadow-lg transition duration-250 ease-out-soft"
      style={{
        backgroundColor: colour,
        boxShadow: `0 8px 28px ${colour}4d`,
        opacity: isShown ? 1 : 0,
        transform: isShown ? "none" : "translateY(50%)",
      }}
    >
      <Icon className="size-4 shrink-0" />
      <span className="line-clamp-6 text-sm font-semibold">{message}</span>
    </div>
  );
}
