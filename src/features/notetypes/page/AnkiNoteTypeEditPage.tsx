import { useState } from "react";
import ReuseIcon from "~icons/material-symbols/content-copy-outline-rounded";
import { appDatabaseProvider } from "../../../core/db/appDatabaseProvider";
import type { NotetypeId } from "../../../core/db/ids";
import { AnkiNotetypeRepository } from "../../../core/db/notetypes/AnkiNotetypeRepository";
import { useAtom, useAtomValue, useSetAtom } from "../../../core/state/atom";
import { loaded } from "../../../core/state/loaded";
import { clockProvider } from "../../../core/state/services";
import { AppToast } from "../../../core/ui/AppToast";
import { commonTexts } from "../../../core/ui/commonTexts";
import { useNavigator } from "../../../core/ui/navigator/navigatorProvider";
import { Page } from "../../../core/ui/navigator/Page";
import { useUnsavedChanges } from "../../../core/ui/navigator/useUnsavedChanges";
import { useLanguage, useText } from "../../../core/ui/useText";
import { Button } from "../../../core/ui/widgets/Button";
import { Card } from "../../../core/ui/widgets/Card";
import { Chip } from "../../../core/ui/widgets/Chip";
import { EmptyState } from "../../../core/ui/widgets/EmptyState";
import { ErrorView } from "../../../core/ui/widgets/ErrorView";
import { ProgressBar } from "../../../core/ui/widgets/ProgressBar";
import { Row } from "../../../core/ui/widgets/Row";
import { Switch } from "../../../core/ui/widgets/Switch";
import { TextField } from "../../../core/ui/widgets/TextField";
import { showNoteTypeSelector } from "../NoteTypeSelector";
import { notetypeDisplayName } from "../notetypeDisplayName";
import { DefaultDeckRow } from "./DefaultDeckRow";
import { NotetypeFieldList } from "./NotetypeFieldList";
import { saveNotetypeForm } from "./notetypeActions";
import {
  editNotetypeForm,
  firstError,
  formErrors,
  isMoreThan,
  type Losses,
  lossesOf,
  type NotetypeForm,
  newNotetypeForm,
  shownName,
  withCopyOf,
} from "./notetypeForm";
import { texts } from "./texts";

/** Creates a note type, or edits its name, fields and kind. */
export function AnkiNoteTypeEditPage({ notetypeId }: { notetypeId?: NotetypeId }) {
  const say = useText();
  // Read only once, so that changes from elsewhere do not replace the form during editing.
  const [start] = useState(() =>
    loaded(async (get) => {
      if (notetypeId === undefined) return newNotetypeForm(get(clockProvider).now());
      const stored = await AnkiNotetypeRepository.getNotetypeById(get(appDatabaseProvider), notetypeId);
      return stored ? editNotetypeForm(stored) : null;
    }),
  );
  const [{ data, error }, retry] = useAtom(start);
  const title = say(notetypeId === undefined ? texts.newNotetype : texts.editTitle);
  if (data) return <NotetypeFormView title={title} start={data} />;
  return (
    <Page title={title}>
      {error !== undefined && <ErrorView error={error} onRetry={retry} />}
      {data === null && <EmptyState title={say(texts.notetypeGone)} />}
    </Page>
  );
}

function NotetypeFormView({ title, start }: { title: string; start: NotetypeForm }) {
  const say = useText();
  const language = useLanguage();
  const navigator = useNavigator();
  const clock = useAtomValue(clockProvider);
  const database = useAtomValue(appDatabaseProvider);
  const store = useSetAtom(saveNotetypeForm);
  const [form, setForm] = useState(start);
  const [isBusy, setBusy] = useState(false);
  const [progress, setProgress] = useState(0);
  /** Errors are shown after the first attempt to save. */
  const [showsErrors, setShowsErrors] = useState(false);
  const [agreedLosses, setAgreedLosses] = useState<Losses>();
  const { before, fields } = form;
  const isBuiltIn = before?.preventDeletion ?? false;
  const errors = formErrors(form);
  const shownErrors = showsErrors ? errors : undefined;

  const save = async () => {
    // The question about unsaved changes may open while they are being saved, and offers to save them, too.
    if (isBusy) return;
    const error = firstError(errors);
    setShowsErrors(error !== undefined);
    if (error) return AppToast.warning(error);
    setBusy(true);
    const outcome = await store({ form, agreedLosses, onProgress: setProgress });
    setBusy(false);
    setProgress(0);
    if (!outcome) return;
    if (!outcome.ok) return AppToast.error(outcome.error);
    AppToast.showSuccess(before ? texts.saved : texts.created);
    close(outcome.value.id);
  };

  const close = useUnsavedChanges<NotetypeId>(form !== start, save);

  const reuse = async () => {
    const source = await showNoteTypeSelector(navigator);
    if (!source) return;
    const next = withCopyOf(form, source, { now: clock.now(), language });
    const losses = await lossesOf(database, next);
    const question = texts.reallyInherit(say(notetypeDisplayName(source)));
    const cost = isMoreThan(losses) ? texts.losses(losses) : undefined;
    const isSure = await navigator.confirm({
      title: texts.inherit,
      body: cost ? { zh: `${question.zh}\n${cost.zh}`, en: `${question.en}\n${cost.en}` } : question,
      confirm: texts.override,
      danger: cost !== undefined,
    });
    if (!isSure) return;
    setForm(next);
    setAgreedLosses(losses);
  };

  return (
    <Page
      title={title}
      footer={
        <>
          {progress > 0 && (
            <div className="mb-2.5">
              <p className="mb-1.5 text-center text-muted text-sm">{say(texts.movingTexts)}</p>
              <ProgressBar label={say(texts.movingTexts)} value={progress} />
            </div>
          )}
          <Button wide busy={isBusy} disabled={fields.length === 0} onClick={save}>
            {say(commonTexts.save)}
          </Button>
        </>
      }
    >
      <section className="mb-5">
        <h2 className="mb-2 px-1 font-bold text-muted text-sm">{say(texts.basicProperties)}</h2>
        <Card>
          <TextField
            label={say(texts.notetypeName)}
            placeholder={say(texts.notetypeNameExample)}
            value={say(shownName(form))}
            readOnly={isBuiltIn}
            error={shownErrors?.name && say(shownErrors.name)}
            onChange={(name) => setForm({ ...form, name })}
          />
          {!isBuiltIn && (
            <div className="-mx-4 mt-2 -mb-2">
              <Row
                title={say(texts.clozeMode)}
                detail={
                  shownErrors?.isCloze ? (
                    <span className="text-danger">{say(shownErrors.isCloze)}</span>
                  ) : (
                    say(texts.clozeModeHelp)
                  )
                }
                value={
                  <Switch
                    label={say(texts.clozeMode)}
                    checked={form.isCloze}
                    onChange={(isCloze) => setForm({ ...form, isCloze })}
                  />
                }
              />
            </div>
          )}
        </Card>
      </section>
      <DefaultDeckRow form={form} onChange={setForm} />
      <section>
        <div className="mb-2 flex min-h-11 flex-wrap items-center gap-x-2 gap-y-1 px-1">
          <h2 className="font-bold text-muted text-sm">{say(texts.fieldList)}</h2>
          <Chip>{fields.length}</Chip>
          {!isBuiltIn && (
            <Button
              kind="secondary"
              icon={<ReuseIcon />}
              onClick={reuse}
              className="ml-auto min-h-9 px-3 text-sm"
            >
              {say(texts.reuseTemplate)}
            </Button>
          )}
        </div>
        {isBuiltIn && <p className="mb-3 px-1 text-muted text-sm">{say(texts.builtInFieldsStay)}</p>}
        <NotetypeFieldList form={form} onChange={setForm} errors={shownErrors?.fields} />
      </section>
    </Page>
  );
}
