import { useEffect, useRef, useState } from "react";
import CheckIcon from "~icons/material-symbols/check-rounded";
import CopyIcon from "~icons/material-symbols/content-copy-outline-rounded";
import { AppToast } from "../../../../../../core/ui/AppToast";
import { useText } from "../../../../../../core/ui/useText";
import { deviceHaptics } from "../../../../../../platform/Haptics";
import { useCardSide } from "../media/CardSideContext";
import { texts } from "./texts";

const copiedForMs = 1600;

export function CodeBlockView({ code }: { code: string }) {
  const say = useText();
  const { isPreview } = useCardSide();
  const [isCopied, setCopied] = useState(false);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(timer.current), []);
  const copy = async () => {
    try {
      await navigator.clipboard.writeText(code);
    } catch {
      AppToast.error(texts.copyFailed);
      return;
    }
    deviceHaptics.lightImpact();
    setCopied(true);
    clearTimeout(timer.current);
    timer.current = setTimeout(() => setCopied(false), copiedForMs);
  };
  return (
    <div className="relative my-2 rounded-xl border border-line bg-raised/60 text-left" dir="ltr">
      <pre className="mr-11 overflow-x-auto py-2.5 pl-3 font-mono text-sm leading-[1.5]">{code}</pre>
      {!isPreview && (
        <button
          type="button"
          aria-label={say(isCopied ? texts.copied : texts.copyCode)}
          onClick={copy}
          className="absolute top-0 right-0 flex size-11 items-center justify-center rounded-xl bg-raised text-lg text-muted active:text-ink"
        >
          {isCopied ? <CheckIcon className="text-success" /> : <CopyIcon />}
        </button>
      )}
    </div>
  );
}
