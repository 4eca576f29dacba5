import { type PointerEvent, useRef, useState } from "react";
import { deviceHaptics } from "../../../platform/Haptics";
import type { WordToken } from "../../text/wordTokens";
import { classes } from "../classes";
import { commonTexts } from "../commonTexts";
import { preventFlings } from "../preventFlings";
import { useText } from "../useText";

/** The words that one movement of the finger has selected or deselected. */
interface WordStroke {
  readonly first: number;
  readonly last: number;
  readonly isPicked: boolean;
}

interface WordChipViewProps {
  tokens: readonly WordToken[];
  /** The group of each selected word. Adjacent words of the same group are joined. */
  picked: readonly (number | undefined)[];
  onStroke: (stroke: WordStroke) => void;
  label: string;
}

interface Drag {
  start: number;
  last: number;
  isPicked: boolean;
  hasMoved: boolean;
}

/** A text as words that can be selected by tapping or by sliding over several. Vertical movements scroll. */
export function WordChipView({ tokens, picked, onStroke, label }: WordChipViewProps) {
  const say = useText();
  const [drag, setDrag] = useState<Drag>();
  const areas = useRef<readonly DOMRect[]>([]);

  const indexAt = ({ clientX: x, clientY: y }: PointerEvent) =>
    areas.current.findIndex(
      ({ left, top, right, bottom }) => x >= left - 6 && x < right + 6 && y >= top - 6 && y < bottom + 6,
    );
  const begin = (event: PointerEvent<HTMLElement>) => {
    areas.current = Array.from(event.currentTarget.children, (chip) => chip.getBoundingClientRect());
    const start = indexAt(event);
    if (start < 0 || isGap(tokens[start]!)) return;
    event.currentTarget.setPointerCapture(event.pointerId);
    setDrag({ start, last: start, isPicked: picked[start] === undefined, hasMoved: false });
  };
  const move = (event: PointerEvent) => {
    const last = drag ? indexAt(event) : -1;
    if (!drag || last < 0 || last === drag.last) return;
    deviceHaptics.selectionClick();
    setDrag({ ...drag, last, hasMoved: true });
  };
  const end = (event: PointerEvent) => {
    setDrag(undefined);
    // No tap, since the finger has lifted over another word.
    if (!drag || (!drag.hasMoved && indexAt(event) !== drag.start)) return;
    if (!drag.hasMoved) deviceHaptics.selectionClick();
    onStroke({ ...strokeOf(drag), isPicked: drag.isPicked });
  };

  const stroke = drag && strokeOf(drag);
  const shownGroups = picked.map((group, index) => {
    if (!drag || !stroke || index < stroke.first || index > stroke.last) return group;
    return drag.isPicked ? -1 : undefined;
  });
  return (
    <div
      ref={preventFlings}
      role="listbox"
      aria-label={label}
      aria-multiselectable
      className="flex touch-pan-y select-none flex-wrap gap-1.5"
      onPointerDown={begin}
      onPointerMove={move}
      onPointerUp={end}
      onPointerCancel={() => setDrag(undefined)}
      // Keeps the phone's keyboard open while the learner writes.
      onMouseDown={(event) => event.preventDefault()}
    >
      {tokens.map((token, index) => {
        const group = shownGroups[index];
        const isPicked = group !== undefined;
        const toggle = () => onStroke({ first: index, last: index, isPicked: !isPicked });
        return (
          <span
            key={token.start}
            role="option"
            aria-selected={isPicked}
            aria-label={isGap(token) ? say(commonTexts.space) : undefined}
            tabIndex={0}
            onKeyDown={(event) => {
              if (event.key !== "Enter" && event.key !== " ") return;
              event.preventDefault();
              toggle();
            }}
            // With `detail` 0, it comes from a screen reader, without a touch.
            onClick={({ detail }) => detail === 0 && toggle()}
            className={classes(
              "min-h-9 whitespace-pre rounded-lg border text-center text-sm transition-colors duration-100",
              isGap(token) ? (isPicked ? "w-1.5" : "-ml-1.5 w-0") : "min-w-7 px-2 py-1.5",
              isPicked && "border-transparent bg-brand font-semibold text-on-brand",
              !isPicked && (isGap(token) ? "border-transparent" : "border-line bg-surface font-medium"),
              isPicked && shownGroups[index - 1] === group && "-ml-1.5 rounded-l-none",
              isPicked && shownGroups[index + 1] === group && "rounded-r-none",
            )}
          >
            {isGap(token) ? "" : token.text}
          </span>
        );
      })}
    </div>
  );
}

/** Whether a token is the space between two words. It is selected when the finger slides over it. */
const isGap = (token: WordToken) => token.text.trim() === "";

const strokeOf = ({ start, last }: Drag) => ({ first: Math.min(start, last), last: Math.max(start, last) });
