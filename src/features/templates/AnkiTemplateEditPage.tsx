import { useState } from "react";
import EditIcon from "~icons/material-symbols/edit-outline-rounded";
import DownIcon from "~icons/material-symbols/keyboard-arrow-down-rounded";
import LookIcon from "~icons/material-symbols/palette-outline";
import PreviewIcon from "~icons/material-symbols/visibility-outline-rounded";
import { appDatabaseProvider } from "../../core/db/appDatabaseProvider";
import type { NotetypeId } from "../../core/db/ids";
import type { AnkiTemplate } from "../../core/db/notetypes/AnkiNotetype";
import { AnkiNotetypeRepository } from "../../core/db/notetypes/AnkiNotetypeRepository";
import { hasAiProvider } from "../../core/net/hasAiProvider";
import { useAtom, useAtomValue, useSetAtom } from "../../core/state/atom";
import { loaded } from "../../core/state/loaded";
import type { Text } from "../../core/text/Text";
import { AppToast } from "../../core/ui/AppToast";
import { commonTexts } from "../../core/ui/commonTexts";
import { useNavigator } from "../../core/ui/navigator/navigatorProvider";
import { Page } from "../../core/ui/navigator/Page";
import { useUnsavedChanges } from "../../core/ui/navigator/useUnsavedChanges";
import { useText } from "../../core/ui/useText";
import { Button } from "../../core/ui/widgets/Button";
import { EmptyState } from "../../core/ui/widgets/EmptyState";
import { ErrorView } from "../../core/ui/widgets/ErrorView";
import { IconButton } from "../../core/ui/widgets/IconButton";
import { SegmentedSwitch } from "../../core/ui/widgets/SegmentedSwitch";
import { TextField } from "../../core/ui/widgets/TextField";
import { templateBeautifyPage } from "../ai/pages";
import { lookOf, looksProvider, type TemplateLook } from "../cards/templateLooks";
import { presetOfNotetype } from "../notetypes/cardTypePresetFor";
import { showNoteTypeSelector } from "../notetypes/NoteTypeSelector";
import { notetypeDisplayName, templateDisplayName } from "../notetypes/notetypeDisplayName";
import { TemplateCanvas } from "./TemplateCanvas";
import { TemplateInsertBar } from "./TemplateInsertBar";
import { serializeTemplateNodes, type TemplateNode, withInserted } from "./TemplateNode";
import { TemplateSwipePreview } from "./TemplateSwipePreview";
import { agreeOnNotetype, isSameText, saveTemplate } from "./templateActions";
import { templateContext } from "./templateContext";
import { type TemplateForm, templateEdit, templateErrors, templateForm, withNotetype } from "./templateForm";
import { texts } from "./texts";

interface AnkiTemplateEditPageProps {
  notetypeId: NotetypeId;
  ord?: number;
}

/** Edits a card template as blocks, with a preview of the card. */
export function AnkiTemplateEditPage({ notetypeId, ord }: AnkiTemplateEditPageProps) {
  const say = useText();
  // Read only once, so that changes from elsewhere do not replace the blocks during editing.
  const [start] = useState(() =>
    loaded(async (get) => {
      const notetype = await AnkiNotetypeRepository.getNotetypeById(get(appDatabaseProvider), notetypeId);
      const template = notetype?.tmpls.find((each) => each.ord === ord);
      return notetype && (template || ord === undefined) ? templateForm(notetype, template) : null;
    }),
  );
  const [{ data, error }, retry] = useAtom(start);
  if (data) return <TemplateFormView start={data} />;
  return (
    <Page title={say(ord === undefined ? texts.newTemplate : texts.editTemplate)}>
      {error !== undefined && <ErrorView error={error} onRetry={retry} />}
      {data === null && <EmptyState title={say(texts.templateGone)} />}
    </Page>
  );
}

/** Hidden on a small phone while the keyboard is open, to leave room for the text field. */
const hiddenByKeyboard = "[@media(max-height:27rem)]:hidden";

type Side = "front" | "back";

function TemplateFormView({ start: opened }: { start: TemplateForm }) {
  const say = useText();
  const navigator = useNavigator();
  const store = useSetAtom(saveTemplate);
  const agree = useSetAtom(agreeOnNotetype);
  /** The stored template. */
  const [start, setStart] = useState(opened);
  const [form, setForm] = useState(start);
  const [side, setSide] = useState<Side>("front");
  const [isPreview, setPreview] = useState(false);
  /** The side with the dragged block at its current position. */
  const [dragged, setDragged] = useState<readonly TemplateNode[]>();
  const [isBusy, setBusy] = useState(false);
  /** Errors are shown after the first attempt to save. */
  const [showsErrors, setShowsErrors] = useState(false);
  const errors = templateErrors(form);
  const shownErrors = showsErrors ? errors : {};
  const { before } = start;
  const isLocked = before?.template.preventDeletion ?? false;
  const hasAi = useAtomValue(hasAiProvider) !== false;
  const { data: looks } = useAtomValue(looksProvider);
  const currentLook =
    looks && before && lookOf(looks, { notetypeId: before.notetype.id, ord: before.template.ord });
  const context = templateContext(form.notetype, side === "front");
  const changeSide = (nodes: readonly TemplateNode[]) => {
    setDragged(undefined);
    setForm({ ...form, [side]: nodes });
  };

  const isValid = () => {
    const error = errors.name ?? errors.front;
    setShowsErrors(error !== undefined);
    if (!error) return true;
    if (!errors.name) setSide("front");
    AppToast.warning(error);
    return false;
  };
  const save = async ({ keepsLook = false } = {}) => {
    // The question about unsaved changes may open while they are being saved, and offers to save them, too.
    if (isBusy || !isValid()) return undefined;
    setBusy(true);
    const outcome = await store({ ...templateEdit(form), keepsLook });
    if (outcome?.ok) return outcome.value;
    setBusy(false);
    if (outcome) AppToast.error(outcome.error);
    return undefined;
  };
  const saveAndClose = async () => {
    const saved = await save();
    // Stays busy while it closes, or another tap would save it again.
    if (saved) close(saved);
  };
  const close = useUnsavedChanges<AnkiTemplate>(form !== start, saveAndClose);
  /** The AI redesigns the stored template, so changes must be saved first. */
  const beautify = async () => {
    let template = before?.template;
    if (!template || form !== start) {
      const question = { title: texts.saveFirst, body: texts.saveFirstBody, confirm: commonTexts.save };
      if (!isValid() || !(await navigator.confirm(question))) return;
      template = await save({ keepsLook: true });
      if (!template) return;
      setBusy(false);
      const stored = { ...form, before: { notetype: form.notetype, template } };
      setStart(stored);
      setForm(stored);
    }
    await navigator.push(templateBeautifyPage, { notetypeId: form.notetype.id, ord: template.ord });
  };
  const pickNotetype = async () => {
    const picked = await showNoteTypeSelector(navigator, { selected: form.notetype.id });
    if (!picked || picked.id === form.notetype.id) return;
    if (picked.id === before?.notetype.id || (await agree(picked))) setForm(withNotetype(form, picked));
  };

  return (
    <Page
      title={say(isLocked ? texts.look : before ? texts.editTemplate : texts.newTemplate)}
      actions={
        <>
          {(hasAi || currentLook) && (
            <IconButton icon={<LookIcon />} label={say(texts.beautify)} onClick={beautify} />
          )}
          <IconButton
            icon={isPreview ? <EditIcon /> : <PreviewIcon />}
            label={say(isPreview ? texts.backToEditing : texts.cardPreview)}
            onClick={() => setPreview(!isPreview)}
            className={isPreview ? "text-brand" : undefined}
          />
        </>
      }
      subheader={
        <div className="flex flex-col gap-2.5">
          <FormPreview
            form={{ ...form, ...(dragged && { [side]: dragged }) }}
            look={currentLook}
            side={side}
            onSide={setSide}
            isLarge={isPreview}
          />
          <SegmentedSwitch
            label={say(texts.cardContent)}
            options={[
              { value: "front", label: say(texts.frontSide) },
              { value: "back", label: say(texts.backSide) },
            ]}
            value={side}
            onChange={setSide}
          />
        </div>
      }
      footer={
        !isLocked && (
          <div className="flex flex-col gap-2.5">
            {!isPreview && (
              <div className={hiddenByKeyboard}>
                <TemplateInsertBar
                  context={context}
                  onInsert={(nodes) => changeSide(withInserted(form[side], form[side].length, nodes))}
                />
              </div>
            )}
            <Button wide busy={isBusy} onClick={saveAndClose}>
              {say(commonTexts.save)}
            </Button>
          </div>
        )
      }
    >
      {!isPreview && (
        <>
          <TemplateHead
            form={form}
            isLocked={isLocked}
            error={shownErrors.name}
            onName={(name) => setForm({ ...form, name })}
            onPickNotetype={pickNotetype}
          />
          {shownErrors.front && side === "front" && (
            <p role="alert" className="mb-2 px-1 text-danger text-sm">
              {say(shownErrors.front)}
            </p>
          )}
          <TemplateCanvas
            key={side}
            nodes={form[side]}
            context={context}
            isLocked={isLocked}
            onChange={changeSide}
            onHold={setDragged}
          />
        </>
      )}
    </Page>
  );
}

interface FormPreviewProps {
  form: TemplateForm;
  /** The AI look that replaces the template in study sessions. */
  look?: TemplateLook;
  side: Side;
  onSide: (side: Side) => void;
  /** The preview replaces the blocks. */
  isLarge: boolean;
}

/** Shows the card for the current state of the form. */
function FormPreview({ form, look, side, onSide, isLarge }: FormPreviewProps) {
  const { notetype, before } = form;
  const [qfmt, afmt] = [form.front, form.back].map(serializeTemplateNodes) as [string, string];
  // An empty back shows the front, as it does after saving.
  const template = { qfmt, afmt: afmt.trim() ? afmt : qfmt, ord: before?.template.ord ?? 0 };
  // Changes are only visible without the AI look.
  const isStored = notetype.id === before?.notetype.id && isSameText(template, before.template);
  return (
    <TemplateSwipePreview
      key={notetype.id}
      notetype={notetype}
      template={template}
      look={isStored ? look : undefined}
      className={
        isLarge
          ? "h-[62dvh]"
          : `h-[clamp(6rem,40dvh-6.5rem,16rem)] [&_[data-card-scroll]]:before:hidden ${hiddenByKeyboard}`
      }
      isFlipped={side === "back"}
      onFlip={(isFlipped) => onSide(isFlipped ? "back" : "front")}
      hasHint={isLarge}
    />
  );
}

interface TemplateHeadProps {
  form: TemplateForm;
  isLocked: boolean;
  error?: Text;
  onName: (name: string) => void;
  onPickNotetype: () => void;
}

/** The template's name and note type. */
function TemplateHead({ form, isLocked, error, onName, onPickNotetype }: TemplateHeadProps) {
  const say = useText();
  const { notetype, before, name } = form;
  const notetypeName = say(notetypeDisplayName(notetype));
  return (
    <div className="mb-3 flex flex-wrap items-start gap-2">
      <div className="min-w-0 flex-[1_1_8rem]">
        <TextField
          aria-label={say(texts.templateName)}
          placeholder={say(texts.enterTemplateName)}
          value={
            before && name === before.template.name
              ? say(templateDisplayName(notetype, before.template))
              : name
          }
          readOnly={isLocked}
          error={error && say(error)}
          onChange={onName}
        />
      </div>
      <button
        type="button"
        aria-label={`${say(texts.dataType)}: ${notetypeName}`}
        disabled={isLocked}
        onClick={onPickNotetype}
        className="flex h-11.5 min-w-[min(8rem,100%)] max-w-full items-center gap-1.5 rounded-2xl border border-line/70 bg-surface px-3 font-semibold text-sm"
      >
        <span aria-hidden className="text-brand text-lg">
          {presetOfNotetype(notetype).icon}
        </span>
        <span className="truncate">{notetypeName}</span>
        {!isLocked && <DownIcon className="shrink-0 text-lg text-muted" />}
      </button>
    </div>
  );
}
