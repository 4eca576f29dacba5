import { Slider as BaseSlider } from "@base-ui/react/slider";
import { type PointerEvent, useRef } from "react";
import { preventFlings } from "../preventFlings";

interface SliderProps {
  label: string;
  value: number;
  min: number;
  max: number;
  step?: number;
  onChange: (value: number) => void;
  /** Called once after a change, when the finger lifts or after a key was pressed. */
  onEnd?: (value: number) => void;
}

export function Slider({ label, value, min, max, step = 1, onChange, onEnd }: SliderProps) {
  const finger = useFinger();
  const changed = useRef<number>(undefined);
  return (
    <BaseSlider.Root
      value={value}
      min={min}
      max={max}
      step={step}
      onPointerDownCapture={finger.begin}
      onValueCommitted={() => {
        if (changed.current !== undefined) onEnd?.(changed.current);
        changed.current = undefined;
      }}
      onValueChange={(next, details) => {
        if (finger.isScrolling(details.event)) return details.cancel();
        changed.current = next as number;
        onChange(changed.current);
      }}
    >
      <BaseSlider.Control ref={preventFlings} className="flex h-11 w-full touch-pan-y items-center px-3">
        <BaseSlider.Track className="h-1.5 w-full rounded-full bg-raised">
          <BaseSlider.Indicator className="rounded-full bg-brand" />
          <BaseSlider.Thumb
            aria-label={label}
            data-thumb
            className="size-6 touch-none rounded-full border-4 border-brand bg-white shadow-md transition-transform before:absolute before:-inset-3 has-focus-visible:outline-2 has-focus-visible:outline-brand has-focus-visible:outline-offset-2 data-dragging:scale-115"
          />
        </BaseSlider.Track>
      </BaseSlider.Control>
    </BaseSlider.Root>
  );
}

/** In pixels. A finger that moves further is sliding or scrolling. */
const slop = 8;

/** Keeps fingers that scroll from changing sliders. A touch must start on the thumb or move horizontally. */
function useFinger() {
  const gesture = useRef<Gesture>({ x: 0, y: 0, phase: "sliding" });
  return {
    begin({ target, pointerType, clientX, clientY }: PointerEvent) {
      const isSliding = pointerType !== "touch" || !!(target as Element).closest("[data-thumb]");
      gesture.current = { x: clientX, y: clientY, phase: isSliding ? "sliding" : "undecided" };
    },
    isScrolling(event: Event) {
      const current = gesture.current;
      const point = "changedTouches" in event ? (event as TouchEvent).changedTouches[0] : event;
      // The arrow keys change the slider, too.
      if (!point || !("clientX" in point)) return false;
      if (current.phase === "undecided") {
        const { clientX, clientY } = point as Touch;
        const [across, down] = [Math.abs(clientX - current.x), Math.abs(clientY - current.y)];
        if (Math.max(across, down) > slop) current.phase = across > down ? "sliding" : "scrolling";
      }
      return current.phase !== "sliding";
    },
  };
}

interface Gesture {
  readonly x: number;
  readonly y: number;
  phase: "undecided" | "sliding" | "scrolling";
}
