import { type ComponentType, type ReactNode, useRef } from "react";
import SelectIcon from "~icons/material-symbols/arrow-selector-tool-rounded";
import EllipseIcon from "~icons/material-symbols/circle-outline-rounded";
import RectIcon from "~icons/material-symbols/crop-square-outline-rounded";
import BrushIcon from "~icons/material-symbols/gesture-rounded";
import PinIcon from "~icons/material-symbols/push-pin-outline";
import TextIcon from "~icons/material-symbols/text-fields-rounded";
import type { Text } from "../../../core/text/Text";
import { classes } from "../../../core/ui/classes";
import { preventFlings } from "../../../core/ui/preventFlings";
import { useText } from "../../../core/ui/useText";
import type { OcclusionTool } from "./OcclusionBoard";
import { texts } from "./texts";

interface OcclusionToolbarProps {
  tool: OcclusionTool;
  onTool: (tool: OcclusionTool) => void;
  fill: string;
  onColour: () => void;
  /** The number of the selected mask. */
  selectedOrdinal?: number;
  maskCount: number;
  onPrevious: () => void;
  onNext: () => void;
}

const drawingTools: readonly { tool: OcclusionTool; label: Text; Icon: ComponentType }[] = [
  { tool: "rect", label: texts.rect, Icon: RectIcon },
  { tool: "ellipse", label: texts.ellipse, Icon: EllipseIcon },
  { tool: "pin", label: texts.pin, Icon: PinIcon },
  { tool: "brush", label: texts.brush, Icon: BrushIcon },
  { tool: "text", label: texts.text, Icon: TextIcon },
];

/** In pixels per second. A slower swipe is an accident. */
const minSwipeSpeed = 100;

export function OcclusionToolbar({
  tool,
  onTool,
  fill,
  onColour,
  selectedOrdinal,
  maskCount,
  onPrevious,
  onNext,
}: OcclusionToolbarProps) {
  const say = useText();
  const press = useRef({ y: 0, at: 0, wasFling: false });
  const selectLabel =
    selectedOrdinal !== undefined
      ? texts.selectedMask(selectedOrdinal)
      : maskCount > 0
        ? texts.selectToolWithMasks
        : texts.selectTool;
  return (
    <div
      role="toolbar"
      aria-label={say(texts.tools)}
      className="flex justify-between overflow-x-auto rounded-2xl border border-line/60 bg-surface p-1 shadow-card"
    >
      <ToolItem
        label={say(texts.select)}
        title={say(selectLabel)}
        isCurrent={tool === "select"}
        onTap={() => {
          if (press.current.wasFling) return;
          onTool("select");
          onNext();
        }}
        onPress={(y) => {
          press.current = { y, at: performance.now(), wasFling: false };
        }}
        onLift={(y) => {
          const way = y - press.current.y;
          const seconds = Math.max(1, performance.now() - press.current.at) / 1000;
          press.current.wasFling = Math.abs(way) > 12 && Math.abs(way) / seconds > minSwipeSpeed;
          if (press.current.wasFling) (way < 0 ? onNext : onPrevious)();
        }}
      >
        <SelectIcon />
        {selectedOrdinal !== undefined && (
          <span
            aria-hidden
            className="absolute -top-1 -right-1.5 min-w-4 rounded-full bg-ink px-1 text-center font-bold text-surface text-xs leading-4"
          >
            {selectedOrdinal}
          </span>
        )}
      </ToolItem>
      {drawingTools.map(({ tool: each, label, Icon }) => (
        <ToolItem key={each} label={say(label)} isCurrent={tool === each} onTap={() => onTool(each)}>
          <Icon />
        </ToolItem>
      ))}
      <span aria-hidden className="mx-0.5 h-7 w-px shrink-0 self-center bg-line" />
      <ToolItem label={say(texts.colour)} title={say(texts.colourChoice)} onTap={onColour}>
        <span className="size-5 rounded-full border border-line" style={{ background: fill }} />
      </ToolItem>
    </div>
  );
}

interface ToolItemProps {
  label: string;
  title?: string;
  isCurrent?: boolean;
  onTap: () => void;
  onPress?: (y: number) => void;
  onLift?: (y: number) => void;
  children: ReactNode;
}

function ToolItem({ label, title = label, isCurrent, onTap, onPress, onLift, children }: ToolItemProps) {
  return (
    <button
      ref={onPress && preventFlings}
      type="button"
      title={title}
      aria-pressed={isCurrent}
      onClick={onTap}
      onPointerDown={(event) => {
        if (!onPress) return;
        // Tracks the finger even if it leaves the button during a swipe.
        event.currentTarget.setPointerCapture(event.pointerId);
        onPress(event.clientY);
      }}
      onPointerUp={(event) => onLift?.(event.clientY)}
      className={classes(
        "flex min-w-11 shrink-0 flex-col items-center gap-0.5 rounded-xl py-1",
        onPress && "touch-none",
      )}
    >
      <span
        className={classes(
          "relative flex size-8 items-center justify-center rounded-lg text-[1.1875rem] transition-colors",
          isCurrent ? "bg-brand text-on-brand" : "text-muted",
        )}
      >
        {children}
      </span>
      <span
        className={classes("px-0.5 text-xs leading-tight", isCurrent ? "font-bold text-brand" : "text-muted")}
      >
        {label}
      </span>
    </button>
  );
}
