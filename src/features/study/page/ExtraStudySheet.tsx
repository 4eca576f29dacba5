import { useState } from "react";
import type { Text } from "../../../core/text/Text";
import { useText } from "../../../core/ui/useText";
import { Button } from "../../../core/ui/widgets/Button";
import { SegmentedSwitch } from "../../../core/ui/widgets/SegmentedSwitch";
import { Sheet } from "../../../core/ui/widgets/Sheet";

interface ExtraStudySheetProps {
  title: Text;
  hint: Text;
  choices: readonly number[];
  first: number;
  label: (choice: number) => Text;
  start: Text;
  onStart: (choice: number) => void;
}

/** Lets the learner choose how many more days or cards to study. */
export function ExtraStudySheet({
  title,
  hint,
  choices,
  first,
  label,
  start,
  onStart,
}: ExtraStudySheetProps) {
  const say = useText();
  const [choice, setChoice] = useState(first);
  return (
    <Sheet
      title={say(title)}
      footer={
        <Button wide onClick={() => onStart(choice)}>
          {say(start)}
        </Button>
      }
    >
      <p className="mb-4 text-balance px-1 text-muted text-sm">{say(hint)}</p>
      <SegmentedSwitch
        label={say(title)}
        options={choices.map((value) => ({ value, label: say(label(value)) }))}
        value={choice}
        onChange={setChoice}
      />
    </Sheet>
  );
}
