import { type ReactNode, useEffect, useLayoutEffect, useState } from "react";
import SuccessIcon from "~icons/material-symbols/check-circle-outline-rounded";
import ErrorIcon from "~icons/material-symbols/error-outline-rounded";
import ConfirmIcon from "~icons/material-symbols/fact-check-outline-rounded";
import FolderIcon from "~icons/material-symbols/folder-outline-rounded";
import InfoIcon from "~icons/material-symbols/info-outline-rounded";
import SelectedIcon from "~icons/material-symbols/radio-button-checked";
import UnselectedIcon from "~icons/material-symbols/radio-button-unchecked";
import ImportIcon from "~icons/material-symbols/sync-rounded";
import UploadIcon from "~icons/material-symbols/upload-file-outline-rounded";
import { useAtomValue, useSetAtom } from "../../core/state/atom";
import type { Text } from "../../core/text/Text";
import { classes } from "../../core/ui/classes";
import { commonTexts } from "../../core/ui/commonTexts";
import { blockDoubleTap } from "../../core/ui/doubleTap";
import { takeLostFocus } from "../../core/ui/navigator/focusTitle";
import { useNavigator } from "../../core/ui/navigator/navigatorProvider";
import { Page } from "../../core/ui/navigator/Page";
import { useText } from "../../core/ui/useText";
import { Button, Spinner } from "../../core/ui/widgets/Button";
import { Card } from "../../core/ui/widgets/Card";
import { ProgressBar } from "../../core/ui/widgets/ProgressBar";
import { pickFile } from "../../platform/pickFile";
import { deckCardListPage } from "../decks/pages";
import { dailyCardPage } from "../study/pages";
import { ImportSteps } from "./ImportSteps";
import {
  type DuplicateStrategy,
  type ImportState,
  importFlow,
  leaveImport,
  preCheck,
  resetImport,
  selectStrategy,
  startImport,
} from "./importFlow";
import { texts } from "./texts";

const stepNumbers = { select: 0, analysing: 1, confirm: 1, importing: 1, completed: 2 } as const;

/** Imports a deck package: pick a file, confirm its contents, wait, open the deck. */
export function DeckImportPage() {
  const say = useText();
  const state = useAtomValue(importFlow);
  const reset = useSetAtom(resetImport);
  const leave = useSetAtom(leaveImport);
  useEffect(() => leave, [leave]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: "Cancel" may appear in the place of "Start Import"
  useLayoutEffect(blockDoubleTap, [state.step]);
  return (
    <Page title={say(texts.title)} subheader={<ImportSteps current={stepNumbers[state.step]} />}>
      <div className="mx-auto flex max-w-120 flex-col gap-4 pt-3" aria-live="polite">
        {state.error && <ErrorCard error={state.error} onRetry={reset} />}
        {state.step === "select" &&
          (state.offered ? <OfferedPackage file={state.offered} /> : <FileSelection />)}
        {(state.step === "analysing" || state.step === "importing") && <Progress state={state} />}
        {state.step === "confirm" && <Confirmation state={state} />}
        {state.step === "completed" && <Success state={state} />}
      </div>
    </Page>
  );
}

function ErrorCard({ error, onRetry }: { error: Text; onRetry: () => void }) {
  const say = useText();
  return (
    <div
      role="alert"
      className="flex flex-wrap items-center rounded-2xl bg-danger-soft py-2 pr-1 pl-4 text-danger"
    >
      <p className="flex flex-1 basis-48 items-center gap-3 py-1 font-semibold text-sm">
        <ErrorIcon className="shrink-0 text-2xl" />
        {say(error)}
      </p>
      <Button kind="danger" className="ml-auto shrink-0" onClick={onRetry}>
        {say(texts.retry)}
      </Button>
    </div>
  );
}

function FileSelection() {
  const say = useText();
  const check = useSetAtom(preCheck);
  const [picking, setPicking] = useState(false);

  async function pickPackageFile() {
    if (picking) return;
    setPicking(true);
    const file = await pickFile();
    setPicking(false);
    if (file) await check(file);
  }

  return (
    <>
      <button
        type="button"
        onClick={pickPackageFile}
        className="relative flex min-h-56 w-full flex-col items-center justify-center gap-1 rounded-3xl border-2 border-brand/40 border-dashed bg-surface px-4 py-8 transition duration-150 active:scale-98"
      >
        <span className="mb-3 flex size-16 items-center justify-center rounded-3xl bg-brand-soft text-3xl text-brand">
          <UploadIcon />
        </span>
        <span className="font-bold text-lg">{say(texts.selectDeckFile)}</span>
        <span className="text-balance text-sm text-muted">{say(texts.supportedFormats)}</span>
        <span className="absolute bottom-2 flex text-brand">{picking && <Spinner />}</span>
      </button>
      <Card className="flex gap-3">
        <InfoIcon className="shrink-0 text-brand text-xl" />
        <div className="text-sm">
          <h2 className="font-bold">{say(texts.instructions)}</h2>
          <ul className="mt-1.5 flex list-disc flex-col gap-1 pl-4 text-muted">
            <li>{say(texts.keepsProgress)}</li>
            <li>{say(texts.skipsDuplicates)}</li>
          </ul>
        </div>
      </Card>
    </>
  );
}

function OfferedPackage({ file }: { file: File }) {
  const say = useText();
  const check = useSetAtom(preCheck);
  return (
    <>
      <Heading icon={<UploadIcon />}>{say(texts.offered)}</Heading>
      <DeckNames names={[file.name]} />
      <p className="text-balance text-center text-sm text-muted">{say(texts.offeredDetail)}</p>
      <ContinueButtons label={texts.readPackage} onContinue={() => check(file)} />
    </>
  );
}

function ContinueButtons({ label, onContinue }: { label: Text; onContinue: () => void }) {
  const say = useText();
  const reset = useSetAtom(resetImport);
  return (
    <div className="flex flex-col gap-2">
      <Button wide onClick={onContinue}>
        {say(label)}
      </Button>
      <Button wide kind="quiet" onClick={reset}>
        {say(commonTexts.cancel)}
      </Button>
    </div>
  );
}

function Heading({ icon, children }: { icon: ReactNode; children: ReactNode }) {
  return (
    <div className="flex flex-col items-center gap-3 pt-2 text-center">
      <span className="flex size-16 items-center justify-center rounded-3xl bg-brand-soft text-3xl text-brand">
        {icon}
      </span>
      <h2 ref={takeLostFocus} className="font-bold text-xl">
        {children}
      </h2>
    </div>
  );
}

const maxShownNames = 5;

function DeckNames({ names }: { names: ImportState["deckNames"] }) {
  const say = useText();
  return (
    <Card className="flex items-center gap-3">
      <FolderIcon className="shrink-0 self-start text-2xl text-brand" />
      <ul className="wrap-anywhere min-w-0 font-bold text-base">
        {names.slice(0, maxShownNames).map((name) => (
          <li key={typeof name === "string" ? name : name.en}>
            {typeof name === "string" ? name : say(name)}
          </li>
        ))}
        {names.length > maxShownNames && (
          <li className="font-normal text-muted text-sm">
            {say(texts.moreDecks(names.length - maxShownNames))}
          </li>
        )}
      </ul>
    </Card>
  );
}

function Counts({ counts }: { counts: readonly (readonly [count: number | string, label: Text])[] }) {
  const say = useText();
  return (
    <dl className="grid grid-cols-3 gap-2">
      {counts.map(([count, label]) => (
        <Card key={label.en} className="flex flex-col-reverse items-center justify-end px-1 text-center">
          <dt className="text-muted text-sm">{say(label)}</dt>
          <dd className="font-bold text-2xl tabular-nums">{count}</dd>
        </Card>
      ))}
    </dl>
  );
}

const strategies: readonly { strategy: DuplicateStrategy; title: Text; detail: Text }[] = [
  { strategy: "overwrite", title: texts.overwrite, detail: texts.overwriteDetail },
  { strategy: "skip", title: texts.skip, detail: texts.skipDetail },
  { strategy: "keepBoth", title: texts.keepBoth, detail: texts.keepBothDetail },
];

function Confirmation({ state: { analysis, deckNames, strategy } }: { state: ImportState }) {
  const say = useText();
  const start = useSetAtom(startImport);
  const choose = useSetAtom(selectStrategy);
  if (!analysis) return null;
  const { cardCount, tagCount, duplicateCount } = analysis;
  return (
    <>
      <Heading icon={<ConfirmIcon />}>{say(texts.confirmDetails)}</Heading>
      <DeckNames names={deckNames} />
      <Counts
        counts={[
          [cardCount || "-", texts.cards],
          [tagCount || "-", texts.tags],
          [duplicateCount, texts.duplicates],
        ]}
      />
      {duplicateCount > 0 && (
        <fieldset>
          <legend className="mb-2 px-1 font-bold text-muted text-sm">{say(texts.duplicateStrategy)}</legend>
          <div className="flex flex-col gap-2">
            {strategies.map((choice) => {
              const isChosen = choice.strategy === strategy;
              return (
                <label
                  key={choice.strategy}
                  className={classes(
                    "relative flex cursor-pointer items-center gap-3 rounded-2xl border px-4 py-3 transition-colors has-focus-visible:outline-2 has-focus-visible:outline-brand",
                    isChosen ? "border-brand bg-brand-soft" : "border-line bg-surface",
                  )}
                >
                  <input
                    type="radio"
                    name="strategy"
                    className="sr-only"
                    checked={isChosen}
                    onChange={() => choose(choice.strategy)}
                  />
                  <span className={classes("text-xl", isChosen ? "text-brand" : "text-muted")}>
                    {isChosen ? <SelectedIcon /> : <UnselectedIcon />}
                  </span>
                  <span className="min-w-0">
                    <span className="block font-bold text-base">{say(choice.title)}</span>
                    <span className="block text-muted text-sm">{say(choice.detail)}</span>
                  </span>
                </label>
              );
            })}
          </div>
        </fieldset>
      )}
      <ContinueButtons label={texts.startImport} onContinue={start} />
    </>
  );
}

function Progress({ state: { step, progress } }: { state: ImportState }) {
  const say = useText();
  const reset = useSetAtom(resetImport);
  const title = say(step === "analysing" ? texts.analysing : texts.importing);
  return (
    <>
      <Heading icon={<ImportIcon className="animate-spin [animation-duration:2.5s]" />}>{title}</Heading>
      <p className="text-balance text-center text-sm text-muted">{say(texts.stayHere)}</p>
      <div className="mt-2 flex flex-col items-center gap-2">
        <ProgressBar label={title} value={progress} className="w-full" />
        <span className="font-bold text-sm tabular-nums" aria-hidden>
          {Math.floor(progress * 100)}%
        </span>
      </div>
      <Button wide kind="quiet" onClick={reset}>
        {say(commonTexts.cancel)}
      </Button>
    </>
  );
}

function Success({ state: { analysis, deckNames, summary } }: { state: ImportState }) {
  const say = useText();
  const navigator = useNavigator();
  const reset = useSetAtom(resetImport);
  if (!summary) return null;
  const { cardCount, duplicateCount, deckId, missingMedia } = summary;

  function continueWith(page: typeof deckCardListPage | typeof dailyCardPage) {
    reset();
    navigator.back();
    if (deckId) void navigator.push(page, { deckId });
  }

  return (
    <>
      <Heading icon={<SuccessIcon />}>
        {say(cardCount === 0 && duplicateCount > 0 ? texts.nothingNew : texts.succeeded)}
      </Heading>
      <DeckNames names={deckNames} />
      <Counts
        counts={[
          [cardCount, texts.cards],
          [analysis?.tagCount ?? 0, texts.tags],
          [duplicateCount, texts.duplicates],
        ]}
      />
      {missingMedia.length > 0 && (
        <Card className="text-sm">
          <p className="font-bold">{say(texts.mediaMissing(missingMedia.length))}</p>
          <ul className="mt-1.5 list-disc pl-4 text-muted">
            {missingMedia.slice(0, maxShownNames).map((name) => (
              <li key={name} className="break-all">
                {name}
              </li>
            ))}
            {missingMedia.length > maxShownNames && <li>…</li>}
          </ul>
        </Card>
      )}
      <div className="flex flex-col gap-2">
        {deckId && (
          <>
            <Button wide onClick={() => continueWith(dailyCardPage)}>
              {say(texts.startLearning)}
            </Button>
            <Button wide kind="secondary" onClick={() => continueWith(deckCardListPage)}>
              {say(texts.viewDeck)}
            </Button>
          </>
        )}
        <Button wide kind="quiet" onClick={reset}>
          {say(texts.continueImport)}
        </Button>
      </div>
    </>
  );
}
