import { useState } from "react";
import { commonTexts } from "../../core/ui/commonTexts";
import { startTexts } from "./startTexts";
import { useEndOfLaunch } from "./useEndOfLaunch";

interface StartNoticeProps {
  kind:
    | "openElsewhere"
    | "secureContext"
    | "storage"
    | "outdated"
    | "failed"
    | "full"
    | "damaged"
    | "stopped";
  error?: unknown;
  onRetry?: () => unknown;
  /** Restarts the app with an empty collection. `undefined` unless the collection is damaged. */
  onReset?: () => void;
}

/** Explains why the app cannot start. Uses the browser's language and theme: settings may be unreadable. */
export function StartNotice({ kind, error, onRetry, onReset }: StartNoticeProps) {
  useEndOfLaunch();
  const [isRetrying, setRetrying] = useState(false);
  const retry = async () => {
    setRetrying(true);
    await onRetry?.();
    setRetrying(false);
  };
  const language = navigator.language.startsWith("zh") ? "zh" : "en";
  const systemTheme = window.matchMedia("(prefers-color-scheme: dark)").matches ? "dark" : "light";
  return (
    <main
      data-theme={document.documentElement.dataset.theme ?? systemTheme}
      className="flex h-full flex-col items-center justify-center gap-3 bg-page px-8 text-center text-ink"
    >
      <img src="/icon.svg" alt="" className="mb-3 size-20 rounded-3xl shadow-card" />
      <h1 className="font-bold text-xl">{startTexts[kind][language]}</h1>
      <p className="max-w-80 text-sm text-muted">{startTexts[`${kind}Body`][language]}</p>
      {error !== undefined && (
        <p className="max-w-80 break-words text-muted text-xs" data-selectable>
          {error instanceof Error ? error.message : String(error)}
        </p>
      )}
      {onRetry && (
        <button
          type="button"
          // In a weak network, a retry takes half a minute, and each further tap would start it again.
          disabled={isRetrying}
          onClick={retry}
          className="mt-3 min-h-11 rounded-2xl bg-brand px-6 font-bold text-sm text-on-brand active:scale-97 disabled:opacity-40"
        >
          {commonTexts.retry[language]}
        </button>
      )}
      {onReset && (
        <button
          type="button"
          onClick={() => confirm(startTexts.reallyStartOver[language]) && onReset()}
          className="min-h-11 px-6 font-semibold text-muted text-sm active:scale-97"
        >
          {startTexts.startOver[language]}
        </button>
      )}
    </main>
  );
}
