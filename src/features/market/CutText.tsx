import { useEffect, useRef, useState } from "react";
import { classes } from "../../core/ui/classes";
import { useText } from "../../core/ui/useText";
import { texts } from "./texts";

/** Cuts off a long text, with a button that shows all of it. */
export function CutText({ toLines, children }: { toLines: string; children: string }) {
  const say = useText();
  const text = useRef<HTMLParagraphElement>(null);
  const [isOpen, setOpen] = useState(false);
  const [isCut, setCut] = useState(false);
  useEffect(() => {
    if (isOpen) return undefined;
    const element = text.current!;
    const observer = new ResizeObserver(() => setCut(element.scrollHeight > element.clientHeight));
    observer.observe(element);
    return () => observer.disconnect();
  }, [isOpen]);
  return (
    <div className="mt-3 text-sm">
      <p ref={text} className={classes("whitespace-pre-line", !isOpen && toLines)}>
        {children}
      </p>
      {isCut && (
        <button
          type="button"
          aria-expanded={isOpen}
          onClick={() => setOpen(!isOpen)}
          className="-my-1 min-h-9 font-semibold text-brand"
        >
          {say(isOpen ? texts.less : texts.more)}
        </button>
      )}
    </div>
  );
}
