import { useEffect, useRef, useState } from "react";
import CheckIcon from "~icons/material-symbols/check-rounded";
import CopyIcon from "~icons/material-symbols/content-copy-outline-rounded";
import { copyText } from "../../../../core/ui/copyText";
import { useText } from "../../../../core/ui/useText";
import { deviceHaptics } from "../../../../platform/Haptics";
import type { CodeContentToken } from "../../contentTokens";
import { useCardSide } from "../media/CardSideContext";
import { texts } from "./texts";

const copiedForMs = 1600;

type CodeBlockViewProps = Pick<CodeContentToken, "code" | "isNumbered">;

export function CodeBlockView({ code, isNumbered }: CodeBlockViewProps) {
  const say = useText();
  const { isPreview } = useCardSide();
  const [isCopied, setCopied] = useState(false);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(timer.current), []);
  const copy = async () => {
    if (!(await copyText(code))) return;
    deviceHaptics.lightImpact();
    setCopied(true);
    clearTimeout(timer.current);
    timer.current = setTimeout(() => setCopied(false), copiedForMs);
  };
  return (
    <div className="relative my-2 rounded-xl border border-current/15 bg-current/5 text-left" dir="ltr">
      <div className="mr-11 flex overflow-x-auto py-2.5 pl-3 font-mono text-sm leading-[1.5]">
        {isNumbered && (
          <pre aria-hidden className="mr-3 select-none text-right opacity-60">
            {code.split("\n").map((_, index) => `${index + 1}\n`)}
          </pre>
        )}
        <pre>{code}</pre>
      </div>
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
