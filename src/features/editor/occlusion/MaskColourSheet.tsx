import CheckIcon from "~icons/material-symbols/check-rounded";
import { useText } from "../../../core/ui/useText";
import { Sheet } from "../../../core/ui/widgets/Sheet";
import { inkOn, maskColours } from "./maskColours";
import { texts } from "./texts";

interface MaskColourSheetProps {
  current: string;
  onChoose: (fill: string) => void;
}

export function MaskColourSheet({ current, onChoose }: MaskColourSheetProps) {
  const say = useText();
  return (
    <Sheet title={say(texts.selectColour)}>
      <div className="mx-auto grid max-w-sm grid-cols-7 justify-items-center py-2">
        {maskColours.map(({ fill, name }) => {
          const isCurrent = fill === current.slice(0, 7);
          return (
            <button
              key={fill}
              type="button"
              aria-label={say(name)}
              aria-pressed={isCurrent}
              onClick={() => onChoose(fill)}
              className="flex aspect-square w-11 max-w-full items-center justify-center rounded-full border-3 text-xl"
              style={{
                background: fill,
                color: inkOn(fill),
                borderColor: isCurrent ? "var(--ink)" : "transparent",
              }}
            >
              {isCurrent && <CheckIcon />}
            </button>
          );
        })}
      </div>
    </Sheet>
  );
}
