import { takeLostFocus } from "../../../../core/ui/navigator/focusTitle";
import { useText } from "../../../../core/ui/useText";
import { texts } from "../../texts";
import type { Wheel } from "./RouletteModeController";
import { RouletteWheel } from "./RouletteWheel";

interface RouletteStageProps {
  wheel: Wheel;
  onSpin: () => void;
}

export function RouletteStage({ wheel, onSpin }: RouletteStageProps) {
  const say = useText();
  return (
    <section className="flex min-h-0 flex-1 animate-[question-in_320ms_var(--ease-out-back)] flex-col items-center justify-evenly gap-3">
      <h2 ref={takeLostFocus} className="text-balance text-center font-black text-xl">
        {say(texts.whoAnswers)}
      </h2>
      <RouletteWheel key={wheel.round} wheel={wheel} onSpin={onSpin} />
      <p className="text-balance text-center text-muted text-sm">{say(texts.wheelHint)}</p>
    </section>
  );
}
