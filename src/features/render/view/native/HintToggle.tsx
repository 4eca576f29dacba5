import { type ReactNode, useState } from "react";
import ChevronIcon from "~icons/material-symbols/keyboard-arrow-down-rounded";
import LightbulbIcon from "~icons/material-symbols/lightbulb-2-outline-rounded";
import LightbulbOpenIcon from "~icons/material-symbols/lightbulb-2-rounded";
import { classes } from "../../../../core/ui/classes";
import { useText } from "../../../../core/ui/useText";
import { useCardSide } from "../media/CardSideContext";
import { texts } from "./texts";

interface HintToggleProps {
  /** The text of the link in the card. The template engine writes "Show Front", for example. */
  label: string;
  children: ReactNode;
}

export function HintToggle({ label, children }: HintToggleProps) {
  const say = useText();
  const { isPreview } = useCardSide();
  const [isOpen, setOpen] = useState(false);
  const field = /^Show (.+)$/.exec(label)?.[1];
  const shownLabel = field ? say(texts.showHintOf(field)) : label || say(texts.showHint);
  if (isPreview) return null;
  const Bulb = isOpen ? LightbulbOpenIcon : LightbulbIcon;
  return (
    <span className="my-1.5 block overflow-hidden rounded-xl border border-brand/20 bg-brand-soft/50">
      <button
        type="button"
        aria-expanded={isOpen}
        onClick={() => setOpen(!isOpen)}
        className="flex min-h-11 w-full items-center gap-2 px-3 py-2 text-left font-semibold text-brand text-sm"
      >
        <Bulb aria-hidden className="shrink-0 text-lg" />
        <span className="flex-1">{shownLabel}</span>
        <ChevronIcon
          className={classes("shrink-0 text-xl transition-transform duration-200", isOpen && "rotate-180")}
        />
      </button>
      {isOpen && (
        <span className="block border-brand/20 border-t p-3 font-normal text-lg leading-normal">
          {children}
        </span>
      )}
    </span>
  );
}
