import { type ReactNode, type Ref, useRef, useState } from "react";
import { flushSync } from "react-dom";
import CheckIcon from "~icons/material-symbols/check-rounded";
import CloseIcon from "~icons/material-symbols/close-rounded";
import FolderIcon from "~icons/material-symbols/folder-open-outline-rounded";
import { appDatabaseProvider } from "../../../core/db/appDatabaseProvider";
import { studyPaces, studyScenarios } from "../../../core/db/DeckConfig";
import type { DeckId } from "../../../core/db/ids";
import { useAtom, useAtomValue, useSetAtom } from "../../../core/state/atom";
import { loaded } from "../../../core/state/loaded";
import { clockProvider } from "../../../core/state/services";
import { presentTimeProvider } from "../../../core/state/todayProvider";
import { deckPath } from "../../../core/text/deckNames";
import type { Text } from "../../../core/text/Text";
import { Page } from "../../../core/ui/navigator/Page";
import { useUnsavedChanges } from "../../../core/ui/navigator/useUnsavedChanges";
import { useSaving } from "../../../core/ui/useSaving";
import { useText } from "../../../core/ui/useText";
import { readWholeNumber, useTypedValue } from "../../../core/ui/useTypedValue";
import { Button } from "../../../core/ui/widgets/Button";
import { Card } from "../../../core/ui/widgets/Card";
import { Chip, ChipRow, ChoiceChip } from "../../../core/ui/widgets/Chip";
import { ErrorView } from "../../../core/ui/widgets/ErrorView";
import { IconButton } from "../../../core/ui/widgets/IconButton";
import { SegmentedSwitch } from "../../../core/ui/widgets/SegmentedSwitch";
import { TextField } from "../../../core/ui/widgets/TextField";
import { pickParentDeck } from "../pickDeck";
import { texts } from "../texts";
import { DeckSettingCard } from "./DeckSettingCard";
import {
  type CreateDeckState,
  loadDeckForEditing,
  newDeck,
  saveDeck,
  withExamDays,
  withPace,
  withScenario,
} from "./deckForm";
import {
  advancedSettings,
  type DeckOptionsAdvancedTab,
  type DeckSettingGroup,
  generalSettings,
} from "./deckSettings";

interface DeckOptionsPageProps {
  deckId?: DeckId;
  parentDeckName?: string;
}

/** Creates a deck, or edits a deck's name, parent and options. */
export function DeckOptionsPage({ deckId, parentDeckName }: DeckOptionsPageProps) {
  const say = useText();
  // A new atom for each opening, so that no form starts with the values of another.
  const [stateAtom] = useState(() =>
    loaded(async (get) =>
      deckId === undefined
        ? newDeck(parentDeckName)
        : loadDeckForEditing(get(appDatabaseProvider), { id: deckId, now: get(clockProvider).now() }),
    ),
  );
  const [{ data, error }, retry] = useAtom(stateAtom);
  const title = say(deckId === undefined ? texts.createDeck : texts.deckSettings);
  if (data) return <DeckOptionsForm title={title} initialState={data} />;
  return <Page title={title}>{error !== undefined && <ErrorView error={error} onRetry={retry} />}</Page>;
}

type DeckOptionsMainTab = "basic" | "advanced";

function DeckOptionsForm({ title, initialState }: { title: string; initialState: CreateDeckState }) {
  const say = useText();
  const store = useSetAtom(saveDeck);
  const [state, setState] = useState(initialState);
  const [mainTab, setMainTab] = useState<DeckOptionsMainTab>("basic");
  const hasChanges = JSON.stringify(state) !== JSON.stringify(initialState);
  const { isBusy, error, save, clearError } = useSaving(
    () => store(state),
    (id) => close(id),
  );
  const close = useUnsavedChanges<DeckId>(hasChanges, save);
  const change = (next: CreateDeckState) => {
    setState(next);
    clearError();
  };

  return (
    <Page
      title={title}
      view={mainTab}
      subheader={
        <SegmentedSwitch
          label={say(texts.optionKinds)}
          options={[
            { value: "basic", label: say(texts.general) },
            { value: "advanced", label: say(texts.advanced) },
          ]}
          value={mainTab}
          onChange={setMainTab}
        />
      }
      footer={
        <>
          <p role="alert" className="px-1 text-center text-danger text-sm">
            {error && <span className="mb-2 block">{say(error)}</span>}
          </p>
          <Button wide busy={isBusy} icon={<CheckIcon />} onClick={save} className="min-h-12.5">
            {say(isBusy ? texts.saving : texts.saveDeck)}
          </Button>
        </>
      }
    >
      <div className="flex flex-col gap-4">
        {mainTab === "basic" ? (
          <BasicOptions state={state} onChange={change} />
        ) : (
          <AdvancedOptions state={state} onChange={change} />
        )}
      </div>
    </Page>
  );
}

interface OptionsProps {
  state: CreateDeckState;
  onChange: (state: CreateDeckState) => void;
}

function BasicOptions({ state, onChange }: OptionsProps) {
  const examDays = useRef<HTMLDivElement>(null);
  const changeScenario = (next: CreateDeckState) => {
    flushSync(() => onChange(next));
    // On a small phone, the field for the days until the exam would be out of sight.
    examDays.current?.scrollIntoView({ block: "nearest", behavior: "smooth" });
  };
  return (
    <>
      <NameCard state={state} onChange={onChange} />
      <ScenarioCard state={state} onChange={changeScenario} />
      <PaceCard state={state} onChange={onChange} examDays={examDays} />
      <SettingCards groups={generalSettings} state={state} onChange={onChange} />
    </>
  );
}

function SettingCards({ groups, state, onChange }: OptionsProps & { groups: readonly DeckSettingGroup[] }) {
  return groups.map((group) => (
    <DeckSettingCard
      key={group.title.en}
      group={group}
      config={state.config}
      onChange={(config) => onChange({ ...state, config })}
    />
  ));
}

function AdvancedOptions({ state, onChange }: OptionsProps) {
  const say = useText();
  const [tab, setTab] = useState<DeckOptionsAdvancedTab>("newCard");
  return (
    <>
      <ChipRow label={say(texts.advanced)}>
        {Object.entries(advancedSettings).map(([value, { title }]) => (
          <ChoiceChip
            key={value}
            selected={value === tab}
            onTap={() => setTab(value as DeckOptionsAdvancedTab)}
          >
            {say(title)}
          </ChoiceChip>
        ))}
      </ChipRow>
      <SettingCards groups={advancedSettings[tab].groups} state={state} onChange={onChange} />
    </>
  );
}

function NameCard({ state, onChange }: OptionsProps) {
  const say = useText();
  const pickParent = useSetAtom(pickParentDeck);
  const changeParent = async () => {
    const { editingDeckId, parentDeckName } = state;
    const picked = await pickParent({ editingDeckId, parentDeckName });
    if (picked) onChange({ ...state, parentDeckName: picked.name });
  };
  return (
    <Card>
      <TextField
        label={say(texts.deckName)}
        placeholder={say(texts.deckNameExample)}
        value={state.name}
        onChange={(name) => onChange({ ...state, name })}
      />
      <div className="mt-3 flex flex-wrap items-center justify-end gap-x-2.5">
        <FolderIcon className="ml-1 shrink-0 text-brand text-xl" />
        <button type="button" onClick={changeParent} className="min-h-11 flex-1 basis-32 text-left">
          <span className="block text-muted text-sm">{say(texts.parentDeck)}</span>
          <span
            className={state.parentDeckName ? "block font-semibold text-base" : "block text-sm text-muted"}
          >
            {say(state.parentDeckName ? deckPath(state.parentDeckName) : texts.noParent)}
          </span>
        </button>
        {state.parentDeckName && (
          <IconButton
            icon={<CloseIcon />}
            label={say(texts.setTopLevel)}
            onClick={() => onChange({ ...state, parentDeckName: undefined })}
            className="text-muted text-xl"
          />
        )}
        <Button kind="secondary" onClick={changeParent} className="px-4">
          {say(texts.change)}
        </Button>
      </div>
    </Card>
  );
}

function ScenarioCard({ state, onChange }: OptionsProps) {
  const { scenario } = state.config;
  const now = useAtomValue(presentTimeProvider);
  return (
    <PresetCard
      title={texts.studyScenario}
      badge={{ longTerm: texts.longTermBadge, shortTermExam: texts.examBadge }[scenario]}
      presets={studyScenarios}
      value={scenario}
      onChange={(next) => onChange(withScenario(state, { scenario: next, now }))}
    />
  );
}

function PaceCard({ state, onChange, examDays }: OptionsProps & { examDays: Ref<HTMLDivElement> }) {
  const { retention: pace, scenario } = state.config;
  return (
    <PresetCard
      title={texts.targetRetention}
      badge={studyPaces[pace].label}
      presets={studyPaces}
      value={pace}
      onChange={(next) => onChange(withPace(state, next))}
    >
      {scenario === "shortTermExam" && <ExamDaysField ref={examDays} state={state} onChange={onChange} />}
    </PresetCard>
  );
}

interface PresetCardProps<Name extends string> {
  title: Text;
  badge: Text;
  presets: Readonly<Record<Name, { label: Text; explanation: Text }>>;
  value: Name;
  onChange: (name: Name) => void;
  children?: ReactNode;
}

function PresetCard<Name extends string>(props: PresetCardProps<Name>) {
  const { title, badge, presets, value, onChange, children } = props;
  const say = useText();
  const names = Object.keys(presets) as Name[];
  return (
    <Card>
      <div className="mb-3 flex items-center justify-between gap-3">
        <h2 className="font-bold text-base">{say(title)}</h2>
        <Chip tone="brand">{say(badge)}</Chip>
      </div>
      <SegmentedSwitch
        label={say(title)}
        options={names.map((name) => ({ value: name, label: say(presets[name].label) }))}
        value={value}
        onChange={onChange}
      />
      <p className="mt-2.5 px-1 text-muted text-sm">{say(presets[value].explanation)}</p>
      {children}
    </Card>
  );
}

function ExamDaysField({ ref, state, onChange }: OptionsProps & { ref: Ref<HTMLDivElement> }) {
  const say = useText();
  const now = useAtomValue(presentTimeProvider);
  const [stateBeforeTyping, setStateBeforeTyping] = useState(state);
  const field = useTypedValue<number | undefined>({
    value: state.examDays,
    write: (days) => String(days ?? ""),
    read: readWholeNumber,
    onChange: (examDays = 0) => onChange(withExamDays(state, { examDays, now }, stateBeforeTyping)),
  });
  return (
    <div ref={ref} className="mt-4 scroll-mb-4 border-line/60 border-t pt-4">
      <div className="mb-2 flex items-center justify-between gap-3">
        <h3 className="font-semibold text-base">{say(texts.daysUntilExam)}</h3>
        <Chip tone="warning">{say(texts.sprint)}</Chip>
      </div>
      <div className="flex items-center gap-3">
        <div className="w-28 shrink-0">
          <TextField
            aria-label={say(texts.daysUntilExam)}
            inputMode="numeric"
            onFocus={() => setStateBeforeTyping(state)}
            {...field}
          />
        </div>
        <span className="min-w-0 flex-1 text-muted text-sm">
          {say(state.examDays === undefined ? texts.examIsOver : texts.days)}
        </span>
      </div>
    </div>
  );
}
