import type { Text } from "../../../core/text/Text";
import { useText } from "../../../core/ui/useText";
import { Switch } from "../../../core/ui/widgets/Switch";

interface SwitchRowProps {
  title: Text;
  detail: Text;
  checked: boolean;
  onChange: (checked: boolean) => void;
}

/** A setting that can be turned on and off. */
export function SwitchRow({ title, detail, checked, onChange }: SwitchRowProps) {
  const say = useText();
  return (
    <div className="flex items-center gap-3 px-1">
      <span className="min-w-0 flex-1">
        <span className="block font-semibold text-base">{say(title)}</span>
        <span className="mt-0.5 block text-muted text-sm">{say(detail)}</span>
      </span>
      <Switch label={say(title)} checked={checked} onChange={onChange} />
    </div>
  );
}
