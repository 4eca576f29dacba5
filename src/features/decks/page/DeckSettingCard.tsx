import type { DeckConfig } from "../../../core/db/DeckConfig";
import { useAtomValue } from "../../../core/state/atom";
import { useText } from "../../../core/ui/useText";
import { useTypedValue } from "../../../core/ui/useTypedValue";
import { Card } from "../../../core/ui/widgets/Card";
import { SegmentedSwitch } from "../../../core/ui/widgets/SegmentedSwitch";
import { Stepper } from "../../../core/ui/widgets/Stepper";
import { Switch } from "../../../core/ui/widgets/Switch";
import { TextField } from "../../../core/ui/widgets/TextField";
import { StudyLimitsNotifier } from "../../schedule/StudyLimits";
import { texts } from "../texts";
import { findInvalidSteps, parseSteps } from "./deckForm";
import type { DeckSetting, DeckSettingGroup } from "./deckSettings";

interface DeckSettingCardProps {
  group: DeckSettingGroup;
  config: DeckConfig;
  onChange: (config: DeckConfig) => void;
}

export function DeckSettingCard({ group, config, onChange }: DeckSettingCardProps) {
  const say = useText();
  return (
    <section>
      <Card className="py-1">
        <h2 className="border-line/60 border-b py-3 font-bold text-base">{say(group.title)}</h2>
        <div className="divide-y divide-line/60">
          {group.settings.map((setting) => (
            <SettingRow key={setting.label.en} setting={setting} config={config} onChange={onChange} />
          ))}
        </div>
      </Card>
      {group.note && <p className="mt-2 px-2 text-muted text-sm">{say(group.note)}</p>}
    </section>
  );
}

/** The maximum for all numbers of days, seconds and cards. */
const max = 99_999;

function SettingRow({ setting, ...props }: { setting: DeckSetting } & Omit<DeckSettingCardProps, "group">) {
  const say = useText();
  const { config, onChange } = props;
  const label = say(setting.label);
  const limits = useAtomValue(StudyLimitsNotifier);
  const generalLimit = setting.control === "stepper" ? setting.generalLimit?.(limits) : undefined;
  const isWide = setting.control === "choice" || setting.control === "steps";
  return (
    <div className={isWide ? "py-3" : "flex flex-wrap items-center justify-end gap-3 py-3"}>
      <div className="flex-1 basis-32">
        <p className="font-semibold text-base">{label}</p>
        <p className="mt-0.5 text-muted text-sm">{say(setting.help)}</p>
      </div>
      {setting.control === "stepper" && (
        <Stepper
          label={label}
          min={setting.min}
          max={max}
          step={setting.step}
          value={setting.read(config)}
          onChange={(value) => onChange(setting.write(config, value))}
        />
      )}
      {setting.control === "stepper" && generalLimit !== undefined && generalLimit < setting.read(config) && (
        <p className="w-full text-sm text-warning">{say(texts.generalLimitHolds(generalLimit))}</p>
      )}
      {setting.control === "switch" && (
        <Switch
          label={label}
          checked={setting.read(config)}
          onChange={(value) => onChange(setting.write(config, value))}
        />
      )}
      {setting.control === "choice" && (
        <div className="mt-2.5">
          <SegmentedSwitch
            label={label}
            options={setting.options.map((option, value) => ({ value, label: say(option) }))}
            value={setting.read(config)}
            onChange={(value) => onChange(setting.write(config, value))}
          />
        </div>
      )}
      {setting.control === "steps" && (
        <div className="mt-2.5">
          <StepsField
            label={label}
            example={say(setting.example)}
            steps={setting.read(config)}
            onChange={(steps) => onChange(setting.write(config, steps))}
          />
        </div>
      )}
    </div>
  );
}

interface StepsFieldProps {
  label: string;
  example: string;
  steps: readonly number[];
  onChange: (steps: readonly number[]) => void;
}

function StepsField({ label, example, steps, onChange }: StepsFieldProps) {
  const say = useText();
  const field = useTypedValue({
    value: steps,
    write: (minutes) => minutes.join(" "),
    read: parseSteps,
    onChange,
  });
  const invalidSteps = findInvalidSteps(field.value);
  return (
    <TextField
      aria-label={label}
      inputMode="numeric"
      placeholder={example}
      error={invalidSteps.length > 0 && say(texts.stepsNotRead(invalidSteps.join(" ")))}
      {...field}
      // Invalid steps stay visible, or the learner would not notice that they are not saved.
      onBlur={invalidSteps.length > 0 ? undefined : field.onBlur}
    />
  );
}
