import { RadioGroup } from "@base-ui/react/radio-group";
import { useState } from "react";
import { AppToast } from "../../core/ui/AppToast";
import { commonTexts } from "../../core/ui/commonTexts";
import { useNavigator } from "../../core/ui/navigator/navigatorProvider";
import { useText } from "../../core/ui/useText";
import { Button } from "../../core/ui/widgets/Button";
import { DialogBox } from "../../core/ui/widgets/DialogBox";
import { RadioButton } from "../../core/ui/widgets/RadioButton";
import { TextField } from "../../core/ui/widgets/TextField";
import { texts } from "./texts";

const fixedChoices = [0, 10, 20, 30];
/** The value of the last chip, which opens a dialog for any other number. */
const custom = -1;

interface ReviewTimerChipsProps {
  /** 0 turns the timer off. */
  seconds: number;
  onChange: (seconds: number) => void;
}

export function ReviewTimerChips({ seconds, onChange }: ReviewTimerChipsProps) {
  const say = useText();
  const navigator = useNavigator();
  const isCustom = !fixedChoices.includes(seconds);
  const chooseOwn = async () => {
    const chosen = await navigator.showDialog<number>((close) => (
      <CustomTimerDialog start={isCustom ? String(seconds) : ""} onClose={close} />
    ));
    if (chosen !== undefined) onChange(chosen);
  };
  return (
    <RadioGroup
      aria-label={say(texts.reviewTimer)}
      value={isCustom ? custom : seconds}
      onValueChange={(choice) => choice !== custom && onChange(choice)}
      className="grid grid-cols-[repeat(4,minmax(0,1fr))_minmax(18%,auto)] gap-1.5 px-4 pb-3.5"
    >
      {fixedChoices.map((choice) => (
        <RadioButton key={choice} value={choice} className={chip}>
          {say(choice === 0 ? texts.off : texts.seconds(choice))}
        </RadioButton>
      ))}
      <RadioButton value={custom} onClick={chooseOwn} className={chip}>
        {say(isCustom ? texts.seconds(seconds) : texts.custom)}
      </RadioButton>
    </RadioGroup>
  );
}

const chip =
  "min-h-11 whitespace-nowrap rounded-xl border border-line px-1 text-muted text-sm transition duration-150 active:scale-96 data-checked:border-brand data-checked:bg-brand-soft data-checked:font-bold data-checked:text-brand";

function CustomTimerDialog({ start, onClose }: { start: string; onClose: (seconds?: number) => void }) {
  const say = useText();
  const [typed, setTyped] = useState(start);
  const confirm = () => {
    const seconds = /^\s*\d+\s*$/.test(typed) ? Number(typed) : 0;
    if (seconds >= 1 && seconds <= 120) onClose(seconds);
    else AppToast.error(texts.invalidSeconds);
  };
  return (
    <DialogBox
      title={say(texts.customTimer)}
      actions={
        <>
          <Button kind="quiet" onClick={() => onClose()}>
            {say(commonTexts.cancel)}
          </Button>
          <Button onClick={confirm}>{say(commonTexts.confirm)}</Button>
        </>
      }
    >
      <TextField
        label={say(texts.customTimerDetail)}
        placeholder={say(texts.enterSeconds)}
        inputMode="numeric"
        value={typed}
        onChange={setTyped}
        onKeyDown={(event) => event.key === "Enter" && confirm()}
        action={<span className="px-3 text-muted text-sm">{say(texts.unitOfSeconds)}</span>}
      />
    </DialogBox>
  );
}
