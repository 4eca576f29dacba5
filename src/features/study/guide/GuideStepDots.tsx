import { type PointerEvent, useRef } from "react";
import { preventFlings } from "../../../core/ui/preventFlings";
import { useText } from "../../../core/ui/useText";
import { texts } from "./texts";

interface GuideStepDotsProps {
  count: number;
  step: number;
  onStep: (step: number) => void;
}

const dragDistance = 20;

/** Shows the current step of the guide. Tapping a dot opens its step, and dragging moves by one step. */
export function GuideStepDots({ count, step, onStep }: GuideStepDotsProps) {
  const say = useText();
  const start = useRef<number>(undefined);
  const drag = ({ buttons, clientX, currentTarget, pointerId }: PointerEvent) => {
    const distance = clientX - (start.current ?? clientX);
    if (buttons === 0 || Math.abs(distance) < dragDistance) return;
    start.current = undefined;
    // Once the pointer is captured, releasing it does not tap a dot.
    currentTarget.setPointerCapture(pointerId);
    const next = step + Math.sign(distance);
    if (next >= 0 && next < count) onStep(next);
  };
  return (
    <div
      ref={preventFlings}
      className="flex shrink-0 touch-none justify-center gap-1"
      onPointerDown={(event) => {
        start.current = event.clientX;
      }}
      onPointerMove={drag}
    >
      {Array.from({ length: count }, (_, index) => (
        <button
          key={index}
          type="button"
          aria-label={say(texts.step(index + 1))}
          aria-current={index === step ? "step" : undefined}
          onClick={() => onStep(index)}
          className="flex h-8 items-center px-1"
        >
          <span className={`h-2 rounded-full ${index === step ? "w-6 bg-brand" : "w-2 bg-line"}`} />
        </button>
      ))}
    </div>
  );
}
