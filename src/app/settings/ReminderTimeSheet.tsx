import { useState } from "react";
import { commonTexts } from "../../core/ui/commonTexts";
import { useText } from "../../core/ui/useText";
import { Button } from "../../core/ui/widgets/Button";
import { Sheet } from "../../core/ui/widgets/Sheet";
import { texts } from "./texts";

interface ReminderTimeSheetProps {
  /** Such as "08:05". */
  time: string;
  onClose: (time?: string) => void;
}

export function ReminderTimeSheet({ time, onClose }: ReminderTimeSheetProps) {
  const say = useText();
  const [chosen, setChosen] = useState(time);
  return (
    <Sheet
      title={say(texts.studyReminder)}
      footer={
        <>
          <Button wide kind="quiet" onClick={() => onClose()}>
            {say(commonTexts.cancel)}
          </Button>
          <Button wide disabled={!chosen} onClick={() => onClose(chosen)}>
            {say(commonTexts.confirm)}
          </Button>
        </>
      }
    >
      <input
        type="time"
        required
        aria-label={say(texts.reminderTime)}
        value={chosen}
        onChange={(event) => setChosen(event.target.value)}
        className="mx-auto block min-h-16 rounded-2xl bg-raised px-6 text-center font-black text-3xl tabular-nums outline-none"
      />
    </Sheet>
  );
}
