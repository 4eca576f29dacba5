import { useEffect, useLayoutEffect, useRef, useState } from "react";
import SparkleIcon from "~icons/material-symbols/auto-awesome-rounded";
import CheckIcon from "~icons/material-symbols/check-rounded";
import RestoreIcon from "~icons/material-symbols/settings-backup-restore-rounded";
import type { AnkiNote } from "../../../core/db/AnkiNote";
import type { AnkiNotetype, AnkiTemplate } from "../../../core/db/notetypes/AnkiNotetype";
import { notetypeListProvider } from "../../../core/db/notetypes/notetypeListProvider";
import { aiPrices } from "../../../core/net/contract/prices";
import { useAtom, useAtomValue, useSetAtom } from "../../../core/state/atom";
import type { Text } from "../../../core/text/Text";
import { blockDoubleTap } from "../../../core/ui/doubleTap";
import { Page } from "../../../core/ui/navigator/Page";
import { useClosePage } from "../../../core/ui/navigator/useClosePage";
import { showOutcome } from "../../../core/ui/showOutcome";
import { useOnOpen } from "../../../core/ui/useOnOpen";
import { useText } from "../../../core/ui/useText";
import { Button } from "../../../core/ui/widgets/Button";
import { Chip } from "../../../core/ui/widgets/Chip";
import { EmptyState } from "../../../core/ui/widgets/EmptyState";
import { SegmentedSwitch } from "../../../core/ui/widgets/SegmentedSwitch";
import { designProvider } from "../../cards/designProvider";
import { templateOf } from "../../cards/readCardParts";
import { applyLook, lookOf, looksProvider, removeLook } from "../../cards/templateLooks";
import { notetypeDisplayName } from "../../notetypes/notetypeDisplayName";
import { notetypePreviewNotesProvider } from "../../templates/previewData";
import { TemplateSwipePreview } from "../../templates/TemplateSwipePreview";
import { AiStatus } from "../AiStatus";
import { explainAiFailure } from "../explainAiFailure";
import { GemBalance } from "../GemBalance";
import { PriceTag } from "../PriceTag";
import type { TemplateBeautifyParams } from "../pages";
import { pendingTargetsProvider } from "../pendingRequests";
import { readyForAi } from "../readyForAi";
import { designTargetOf, designTemplate, findDesignProblem } from "./designTemplate";
import { texts } from "./texts";

/** Redesigns a card template with AI, previews it with the learner's notes, and can restore the original. */
export function TemplateBeautifyPage({ notetypeId, ord, note }: TemplateBeautifyParams) {
  const say = useText();
  const { data: notetypes } = useAtomValue(notetypeListProvider);
  const notetype = notetypes?.find(({ id }) => id === notetypeId);
  if (notetype) return <Beautifying notetype={notetype} template={templateOf(notetype, ord)} note={note} />;
  return <Page title={say(texts.title)}>{notetypes && <EmptyState title={say(texts.gone)} />}</Page>;
}

interface BeautifyingProps {
  notetype: AnkiNotetype;
  template: AnkiTemplate;
  note?: AnkiNote;
}

function Beautifying({ notetype, template, note }: BeautifyingProps) {
  const say = useText();
  const close = useClosePage();
  const place = { notetypeId: notetype.id, ord: template.ord };
  const { data: looks } = useAtomValue(looksProvider);
  const currentLook = looks && lookOf(looks, place);
  const { data: notes } = useAtomValue(notetypePreviewNotesProvider(notetype.id));
  const [storedDesign, setDesign] = useAtom(designProvider(place));
  // Fields and templates may have changed since the design was made.
  const designProblem = storedDesign && findDesignProblem(storedDesign.look, { notetype, template });
  const design = designProblem ? undefined : storedDesign;
  const [showsDesign, setShowsDesign] = useState(true);
  const [isFlipped, setFlipped] = useState(false);
  const [error, setError] = useState<Text>();
  const [isBusy, setBusy] = useState(false);
  const ready = useSetAtom(readyForAi);
  const make = useSetAtom(designTemplate);
  const explain = useSetAtom(explainAiFailure);
  const apply = useSetAtom(applyLook);
  const restore = useSetAtom(removeLook);
  const running = useRef<AbortController>(undefined);
  // Cancels the request when the page closes, which makes it free.
  useEffect(() => () => running.current?.abort(), []);

  const start = () => request();
  const request = async (isAgain?: boolean) => {
    if (!(await ready(texts.needsLogin))) return;
    const controller = new AbortController();
    running.current = controller;
    setBusy(true);
    setError(undefined);
    try {
      const sample = (note ?? notes?.[0]?.note)?.flds ?? [];
      const result = await make({ notetype, template, sample, signal: controller.signal, isAgain });
      if ("look" in result) {
        setDesign(result);
        setShowsDesign(true);
      } else setError(result);
    } catch (failure) {
      if (!controller.signal.aborted && !isAgain)
        setError(explain(failure, { price: aiPrices.look, retry: start }));
    }
    setBusy(false);
  };
  const pendingTargets = useAtomValue(pendingTargetsProvider);
  // The app was closed, or had no network, before a design arrived that is paid for.
  useOnOpen(() => {
    if (pendingTargets.some((target) => target.for === designTargetOf(place).for)) void request(true);
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: each of these moves the buttons, and one costs gems
  useLayoutEffect(blockDoubleTap, [design, currentLook]);
  const applyDesign = async () => {
    if (design && showOutcome(await apply({ notetype, template, ...design.look }), texts.applied)) {
      setDesign(undefined);
      close();
    }
  };
  const restoreOriginal = async () => {
    if (showOutcome(await restore(place), texts.restored)) setShowsDesign(false);
  };

  const errorText = isBusy ? undefined : (error ?? designProblem);
  return (
    <Page
      title={say(texts.title)}
      actions={<GemBalance />}
      footer={
        <div className="flex flex-col gap-2.5">
          {currentLook && (
            <Button kind="secondary" wide icon={<RestoreIcon />} onClick={restoreOriginal}>
              {say(texts.restore)}
            </Button>
          )}
          <div className="flex flex-wrap gap-2.5 *:flex-auto">
            <Button
              kind={design ? "secondary" : "primary"}
              icon={<SparkleIcon className="text-lg" />}
              busy={isBusy}
              className="px-3"
              onClick={start}
            >
              {say(isBusy ? texts.designing : design ? texts.again : texts.start)}
              {!isBusy && <PriceTag gems={aiPrices.look} />}
            </Button>
            {design && (
              <Button icon={<CheckIcon className="text-lg" />} className="px-3" onClick={applyDesign}>
                {say(texts.apply)}
              </Button>
            )}
          </div>
        </div>
      }
    >
      <AiStatus run={isBusy || design ? { isDone: !isBusy } : undefined} />
      <div className="flex flex-col gap-3">
        <p className="flex flex-wrap items-center gap-2 px-1 text-muted text-sm">
          {say(texts.basedOn(say(notetypeDisplayName(notetype))))}
          {design && <Chip tone="brand">{say(texts.style)}</Chip>}
        </p>
        {errorText && (
          <p role="alert" className="rounded-2xl bg-danger-soft px-4 py-2.5 text-danger text-sm">
            {say(errorText)}
          </p>
        )}
        {design && (
          <SegmentedSwitch
            label={say(texts.versions)}
            value={showsDesign ? 1 : 0}
            onChange={(value) => setShowsDesign(value === 1)}
            options={[
              { value: 0, label: say(texts.present) },
              { value: 1, label: say(texts.design) },
            ]}
          />
        )}
        <TemplateSwipePreview
          notetype={notetype}
          template={template}
          look={design && showsDesign ? design.look : currentLook}
          first={note}
          className="h-[min(56dvh,32rem)]"
          isFlipped={isFlipped}
          onFlip={setFlipped}
        />
        <p className="text-balance text-center text-muted text-xs">
          {isBusy && <span className="block">{say(texts.styling)}</span>}
          {say(isBusy ? texts.steps : isFlipped ? texts.back : texts.front)}
        </p>
        {design?.explanation && showsDesign && <p className="px-1 text-sm">{design.explanation}</p>}
      </div>
    </Page>
  );
}
