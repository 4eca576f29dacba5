import { useEffect, useLayoutEffect, useRef, useState } from "react";
import AddIcon from "~icons/material-symbols/add-rounded";
import TypeIcon from "~icons/material-symbols/category-outline-rounded";
import AllIcon from "~icons/material-symbols/select-all-rounded";
import { collectionWrite } from "../../../core/db/collectionWrite";
import type { AnkiNotetype } from "../../../core/db/notetypes/AnkiNotetype";
import { notetypeListProvider } from "../../../core/db/notetypes/notetypeListProvider";
import { aiPrices } from "../../../core/net/contract/prices";
import { useAtomValue, useSetAtom, useStore } from "../../../core/state/atom";
import { clockProvider } from "../../../core/state/services";
import { storedJson } from "../../../core/state/storedJson";
import { nextTimeId } from "../../../core/text/nextTimeId";
import type { Text } from "../../../core/text/Text";
import { AppToast } from "../../../core/ui/AppToast";
import { commonTexts } from "../../../core/ui/commonTexts";
import { useNavigator } from "../../../core/ui/navigator/navigatorProvider";
import { Page } from "../../../core/ui/navigator/Page";
import { useUnsavedChanges } from "../../../core/ui/navigator/useUnsavedChanges";
import { useLanguage, useText } from "../../../core/ui/useText";
import { Button } from "../../../core/ui/widgets/Button";
import { Row, RowGroup } from "../../../core/ui/widgets/Row";
import { SegmentedSwitch } from "../../../core/ui/widgets/SegmentedSwitch";
import { Switch } from "../../../core/ui/widgets/Switch";
import { TextField } from "../../../core/ui/widgets/TextField";
import { fieldDisplayLabel } from "../../notetypes/fieldDisplayLabel";
import { showNoteTypeSelector } from "../../notetypes/NoteTypeSelector";
import { notetypeDisplayName } from "../../notetypes/notetypeDisplayName";
import { texts as aiTexts } from "../texts";
import { AiPromptRepository, type NewAiPrompt, promptPlace, showPositions } from "./AiPromptRepository";
import { insertFieldToken, type Selection } from "./insertFieldToken";
import { positionLabels, texts } from "./texts";

const savePrompt = collectionWrite(AiPromptRepository.savePrompt);

/** The unsaved prompt, and the one that was opened. Stored, because phones may close the app at any time. */
const draftProvider = storedJson<{ readonly opened: NewAiPrompt; readonly prompt: NewAiPrompt }>(
  "ai_prompt_draft",
);
const isSame = (one: NewAiPrompt, other: NewAiPrompt) => JSON.stringify(one) === JSON.stringify(other);

/** Placeholders that work for every note type: they stand for its first two fields. */
const fieldsOfEveryType: readonly (readonly [name: string, label: Text])[] = [
  ["Front", { zh: "正面", en: "Front" }],
  ["Back", { zh: "背面", en: "Back" }],
];

const fieldsOf = (notetype: AnkiNotetype | undefined) =>
  notetype?.flds.map((field) => [field.name, fieldDisplayLabel(notetype, field)] as const) ??
  fieldsOfEveryType;

/** Creates or edits a prompt. */
export function AiPromptEditorPage({ prompt: openedPrompt }: { prompt: NewAiPrompt }) {
  const say = useText();
  const language = useLanguage();
  const navigator = useNavigator();
  const clock = useAtomValue(clockProvider);
  const store = useSetAtom(savePrompt);
  const { data: notetypes } = useAtomValue(notetypeListProvider);
  const { get, set } = useStore();
  const [prompt, setPrompt] = useState(() => {
    const draft = get(draftProvider);
    return draft && isSame(draft.opened, openedPrompt) ? draft.prompt : openedPrompt;
  });
  const [isSaving, setSaving] = useState(false);
  const change = (part: Partial<NewAiPrompt>) => setPrompt({ ...prompt, ...part });
  const hasChanges = prompt !== openedPrompt;
  useEffect(() => {
    if (!hasChanges) return;
    set(draftProvider, { opened: openedPrompt, prompt });
    return () => set(draftProvider, undefined);
  }, [hasChanges, openedPrompt, prompt, set]);
  const notetype = notetypes?.find(({ id }) => `${id}` === prompt.targetId);

  const save = async () => {
    const name = prompt.name.trim();
    const promptTemplate = prompt.promptTemplate.trim();
    if (!name) return AppToast.warning(texts.nameMissing);
    if (!promptTemplate) return AppToast.warning(texts.templateMissing);
    setSaving(true);
    const savedPrompt = { ...prompt, id: prompt.id || nextTimeId(clock.now()), name, promptTemplate };
    const outcome = await store(savedPrompt);
    setSaving(false);
    if (!outcome.ok) return AppToast.error(outcome.error);
    AppToast.showSuccess(texts.saved);
    close(savedPrompt);
  };
  const close = useUnsavedChanges<NewAiPrompt>(hasChanges, save);
  const pickNotetype = async () => {
    const selected = await showNoteTypeSelector(navigator, { selected: notetype?.id });
    if (selected) change(promptPlace(selected.id));
  };
  return (
    <Page
      title={say(openedPrompt.id ? texts.editTitle : texts.newTitle)}
      footer={
        <Button wide busy={isSaving} onClick={save}>
          {say(commonTexts.save)}
        </Button>
      }
    >
      <div className="flex flex-col gap-5">
        <TextField
          label={say(texts.name)}
          placeholder={say(texts.nameHint)}
          maxLength={60}
          value={prompt.name}
          onChange={(name) => change({ name })}
        />
        <TemplateField
          value={prompt.promptTemplate}
          onChange={(promptTemplate) => change({ promptTemplate })}
          fields={fieldsOf(notetype).map(([name, label]) => ({ name, label: label[language] }))}
        />
        <div>
          <RowGroup>
            <Row
              icon={<TypeIcon />}
              title={say(texts.notetype)}
              value={notetype ? say(notetypeDisplayName(notetype)) : say(texts.everyNotetype)}
              onTap={pickNotetype}
            />
            {notetype && (
              <Row
                icon={<AllIcon />}
                title={say(texts.useForAll)}
                chevron={false}
                onTap={() => change(promptPlace())}
              />
            )}
          </RowGroup>
          <RowGroup title={say(texts.display)}>
            <div className="px-4 py-3">
              <p className="font-semibold text-base">{say(texts.position)}</p>
              <p className="mt-0.5 mb-2.5 text-muted text-sm">{say(texts.positionDetail)}</p>
              <SegmentedSwitch
                label={say(texts.position)}
                options={showPositions.map((value) => ({ value, label: say(positionLabels[value]) }))}
                value={prompt.showPosition}
                onChange={(showPosition) => change({ showPosition })}
              />
            </div>
            <Row
              title={say(texts.autoExecute)}
              detail={say(texts.autoExecuteDetail(say(aiTexts.price(aiPrices.answer))))}
              value={
                <Switch
                  label={say(texts.autoExecute)}
                  checked={prompt.autoExecute}
                  // An automatic answer beside the question would give it away, so "both" becomes "back". The
                  // learner can still choose "both" afterwards.
                  onChange={(autoExecute) =>
                    change({
                      autoExecute,
                      ...(autoExecute && prompt.showPosition === "both" && { showPosition: "back" }),
                    })
                  }
                />
              }
            />
          </RowGroup>
        </div>
      </div>
    </Page>
  );
}

interface TemplateFieldProps {
  value: string;
  onChange: (value: string) => void;
  fields: readonly { name: string; label: string }[];
}

function TemplateField({ value, onChange, fields }: TemplateFieldProps) {
  const say = useText();
  const area = useRef<HTMLTextAreaElement>(undefined);
  const selection = useRef<Selection>(undefined);
  const cursor = useRef<number>(undefined);
  // Restores the cursor, which the browser moves to the end when the text is replaced.
  useLayoutEffect(() => {
    if (cursor.current === undefined) return;
    area.current?.setSelectionRange(cursor.current, cursor.current);
    cursor.current = undefined;
  });
  const insert = (name: string) => {
    const next = insertFieldToken(value, name, selection.current);
    cursor.current = next.cursor;
    selection.current = { start: next.cursor, end: next.cursor };
    onChange(next.text);
  };
  return (
    <div>
      <TextField
        multiline
        rows={6}
        label={say(texts.template)}
        placeholder={say(texts.templateHint)}
        value={value}
        onChange={onChange}
        onSelect={({ currentTarget }) => {
          area.current = currentTarget as HTMLTextAreaElement;
          selection.current = {
            start: currentTarget.selectionStart ?? 0,
            end: currentTarget.selectionEnd ?? 0,
          };
        }}
      />
      {fields.length > 0 && (
        <div className="mt-2 flex flex-wrap items-center gap-2">
          <span className="px-1 text-muted text-sm">{say(texts.insertFields)}</span>
          {fields.map(({ name, label }) => (
            <button
              key={name}
              type="button"
              // Keeps the cursor in the text field, and the keyboard open.
              onMouseDown={(event) => event.preventDefault()}
              onClick={() => insert(name)}
              className="inline-flex min-h-9 items-center gap-1 rounded-full bg-brand-soft px-3 font-semibold text-brand text-sm"
            >
              <AddIcon />
              {label}
            </button>
          ))}
        </div>
      )}
    </div>
  );
}
