import { useText } from "../../core/ui/useText";
import { Slider } from "../../core/ui/widgets/Slider";
import { texts } from "./texts";

/** A slider for the speaking rate. 1 is normal speed. */
export function SpeechRateRow({ speed, onChange }: { speed: number; onChange: (speed: number) => void }) {
  const say = useText();
  return (
    <div>
      <div className="flex items-center justify-between px-1 text-sm">
        <span className="font-bold text-muted">{say(texts.speechRate)}</span>
        <span className="font-bold text-brand tabular-nums">{speed.toFixed(1)}x</span>
      </div>
      <Slider
        label={say(texts.speechRate)}
        min={0.5}
        max={2}
        step={0.1}
        value={speed}
        onChange={(next) => onChange(Number(next.toFixed(1)))}
      />
    </div>
  );
}
