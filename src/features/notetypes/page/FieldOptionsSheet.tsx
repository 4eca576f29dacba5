import { useState } from "react";
import CheckIcon from "~icons/material-symbols/check-rounded";
import type { FieldContentType } from "../../../core/db/notetypes/AnkiNotetype";
import { classes } from "../../../core/ui/classes";
import { commonTexts } from "../../../core/ui/commonTexts";
import type { Navigator } from "../../../core/ui/navigator/Navigator";
import { useFlick } from "../../../core/ui/useFlick";
import { useText } from "../../../core/ui/useText";
import { Button } from "../../../core/ui/widgets/Button";
import { ChoiceChip } from "../../../core/ui/widgets/Chip";
import { Row, RowGroup } from "../../../core/ui/widgets/Row";
import { SegmentedSwitch } from "../../../core/ui/widgets/SegmentedSwitch";
import { Sheet } from "../../../core/ui/widgets/Sheet";
import { Stepper } from "../../../core/ui/widgets/Stepper";
import { Switch } from "../../../core/ui/widgets/Switch";
import { TextField } from "../../../core/ui/widgets/TextField";
import { fieldContentTypes, offeredContentTypes } from "../fieldContentTypes";
import {
  appliedOptions,
  type FieldOptionRow,
  type FieldOptions,
  type FieldOptionTab,
  fieldOptionTabs,
} from "./fieldOptions";
import { texts } from "./texts";

/** Lets the learner change the options of a field. Returns `undefined` if they cancel. */
export const showFieldOptions = (navigator: Navigator, name: string, options: FieldOptions) =>
  navigator.showSheet<FieldOptions>((close) => (
    <FieldOptionsSheet name={name} start={options} onClose={close} />
  ));

interface FieldOptionsSheetProps {
  name: string;
  start: FieldOptions;
  onClose: (options?: FieldOptions) => void;
}

const tabs = Object.keys(fieldOptionTabs) as FieldOptionTab[];

function FieldOptionsSheet({ name, start, onClose }: FieldOptionsSheetProps) {
  const say = useText();
  const [options, setOptions] = useState(start);
  const [tab, setTab] = useState<FieldOptionTab>("content");
  const { contentType } = options.formatConfig;
  const moveTabBy = (by: number) => setTab(tabs[tabs.indexOf(tab) + by] ?? tab);
  const swiping = useFlick({ onLeft: () => moveTabBy(1), onRight: () => moveTabBy(-1) });
  return (
    <Sheet
      title={say(texts.fieldOptionsOf(name))}
      footer={
        <>
          <Button kind="quiet" className="flex-1" onClick={() => onClose()}>
            {say(commonTexts.cancel)}
          </Button>
          <Button className="flex-2" icon={<CheckIcon />} onClick={() => onClose(appliedOptions(options))}>
            {say(texts.applyOptions)}
          </Button>
        </>
      }
    >
      <SegmentedSwitch
        label={say(texts.fieldOptions)}
        options={tabs.map((value) => ({ value, label: say(fieldOptionTabs[value].label) }))}
        value={tab}
        onChange={setTab}
      />
      {/* A fixed height, so that the tabs do not move when another one is selected. */}
      <div key={tab} {...swiping} className="mt-4 h-[46dvh] overflow-y-auto overscroll-contain">
        {fieldOptionTabs[tab].groups
          .filter(({ only }) => !only || only.includes(contentType))
          .map((group) => (
            <RowGroup key={group.title.en} title={say(group.title)}>
              {group.rows.map((row) => (
                <OptionRow key={row.label.en} row={row} options={options} onChange={setOptions} />
              ))}
            </RowGroup>
          ))}
      </div>
    </Sheet>
  );
}

interface OptionRowProps {
  row: FieldOptionRow;
  options: FieldOptions;
  onChange: (options: FieldOptions) => void;
}

function OptionRow({ row, options, onChange }: OptionRowProps) {
  const say = useText();
  const label = say(row.label);
  const head = { title: label, detail: row.help && say(row.help) };
  const change = (name: string, value: unknown) =>
    onChange(
      "format" in row
        ? { ...options, formatConfig: { ...options.formatConfig, [name]: value } }
        : { ...options, [name]: value },
    );
  switch (row.kind) {
    case "contentType":
      return (
        <ContentTypeGrid
          value={options.formatConfig.contentType}
          onChange={(contentType) =>
            onChange({ ...options, formatConfig: { ...options.formatConfig, contentType } })
          }
        />
      );
    case "switch": {
      const [name, checked] =
        "of" in row ? [row.of, options[row.of]] : [row.format, options.formatConfig[row.format]];
      return (
        <Row
          {...head}
          value={<Switch label={label} checked={checked} onChange={(next) => change(name, next)} />}
        />
      );
    }
    case "size":
      return (
        <Row
          {...head}
          value={
            <Stepper
              label={label}
              value={options.size}
              min={12}
              max={48}
              step={2}
              onChange={(size) => change("size", size)}
            />
          }
        />
      );
    case "text":
      return (
        <div className="pb-3">
          <Row {...head} />
          <div className="px-4">
            <TextField
              aria-label={label}
              placeholder={say(row.example)}
              value={options.formatConfig[row.format]}
              onChange={(text) => change(row.format, text)}
            />
          </div>
        </div>
      );
    case "choice":
      return (
        <div className="pb-3">
          <Row {...head} />
          <div className="flex flex-wrap gap-2 px-4">
            {row.choices.map((choice) => (
              <ChoiceChip
                key={choice.value}
                selected={choice.value === options[row.of]}
                onTap={() => change(row.of, choice.value)}
              >
                {say(choice.label)}
              </ChoiceChip>
            ))}
          </div>
        </div>
      );
  }
}

interface ContentTypeGridProps {
  value: FieldContentType;
  onChange: (contentType: FieldContentType) => void;
}

function ContentTypeGrid({ value, onChange }: ContentTypeGridProps) {
  const say = useText();
  return (
    <div className="grid grid-cols-3 gap-2 p-3">
      {[...new Set([...offeredContentTypes, value])].map((type) => (
        <button
          key={type}
          type="button"
          aria-pressed={type === value}
          onClick={() => onChange(type)}
          className={classes(
            "flex min-h-16 min-w-0 flex-col items-center justify-center gap-1 rounded-2xl border px-1 py-2 text-center font-semibold text-sm transition duration-180 active:scale-95",
            type === value
              ? "border-brand bg-brand-soft text-brand"
              : "border-transparent bg-raised/60 text-muted",
          )}
        >
          <span aria-hidden className="text-xl">
            {fieldContentTypes[type].icon}
          </span>
          {say(fieldContentTypes[type].label)}
        </button>
      ))}
    </div>
  );
}
