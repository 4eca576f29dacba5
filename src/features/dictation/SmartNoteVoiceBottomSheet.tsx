import { type ReactNode, useLayoutEffect } from "react";
import ChevronIcon from "~icons/material-symbols/chevron-right-rounded";
import CloseIcon from "~icons/material-symbols/close-rounded";
import MicIcon from "~icons/material-symbols/mic-rounded";
import AgainIcon from "~icons/material-symbols/refresh-rounded";
import { AppToast } from "../../core/ui/AppToast";
import { commonTexts } from "../../core/ui/commonTexts";
import { blockDoubleTap } from "../../core/ui/doubleTap";
import { useNavigator } from "../../core/ui/navigator/navigatorProvider";
import { useAskBeforeLeaving } from "../../core/ui/navigator/useAskBeforeLeaving";
import { useLanguage, useText } from "../../core/ui/useText";
import { AudioLevelBars } from "../../core/ui/widgets/AudioLevelBars";
import { Button, Spinner } from "../../core/ui/widgets/Button";
import { IconButton } from "../../core/ui/widgets/IconButton";
import { LayerTitle } from "../../core/ui/widgets/LayerTitle";
import { Sheet } from "../../core/ui/widgets/Sheet";
import { formatDurationMmSs } from "../recording/formatTimes";
import { DictatedText } from "./DictatedText";
import type { Dictation, DictationState } from "./Dictation";
import { DownloadOffer, DownloadProgress } from "./DownloadCards";
import { SttModelListSheet } from "./SttModelListSheet";
import { sttFailureText } from "./SttModelState";
import { displayName, isPhoneModel } from "./sttModels";
import { errorTexts, texts } from "./texts";
import { useListening } from "./useListening";

/** The dictation sheet. Starts listening as soon as possible. */
export function SmartNoteVoiceBottomSheet({ dictation }: { dictation: Dictation }) {
  const say = useText();
  const language = useLanguage();
  const navigator = useNavigator();
  const { state, phase, model, manager, models, needsAgreement, agree, listen } = useListening(dictation);
  // Waits for the last words. Otherwise the learner could save the card before the text arrives. Returns false
  // at once, because a second tap beside the sheet must wait, too.
  const close = useAskBeforeLeaving<"drop">(state.listening || state.isBusy, async () => {
    void dictation.pause().then(() => close());
    return false;
  });
  const canListen = phase === "ready" && !needsAgreement;
  const hasText = dictation.text !== "";
  // biome-ignore lint/correctness/useExhaustiveDependencies: "Pause" appears in the place of the agreement
  useLayoutEffect(blockDoubleTap, [phase, needsAgreement]);

  const done = async () => {
    await dictation.pause();
    if (dictation.text) close();
    else AppToast.warning(texts.nothingHeard);
  };
  const drop = async () => {
    await dictation.pause();
    const isSure =
      !dictation.text || (await navigator.confirm({ title: texts.discard, confirm: texts.discardConfirm }));
    if (isSure) close("drop");
  };
  const changeModel = async () => {
    await dictation.pause();
    await navigator.showSheet((close) => <SttModelListSheet onClose={close} />);
    await listen();
  };

  const bodies: Record<typeof phase, () => ReactNode> = {
    loading: () => <Waiting text={say(texts.preparingService)} />,
    initializing: () => <Waiting text={say(texts.initializing)} />,
    needDownload: () =>
      models.downloadingCode ? (
        <DownloadProgress state={models} onCancel={() => manager.cancelDownload()} />
      ) : (
        model &&
        !isPhoneModel(model) && (
          <DownloadOffer
            model={model}
            state={models}
            onDownload={async () => {
              await manager.downloadModel(model, { isChosen: true });
              await listen();
            }}
          />
        )
      ),
    error: () => (
      <div className="text-center text-muted text-sm">
        <p>{say(texts.keyboard)}</p>
        {models.failure === "manifestLoad" && (
          <>
            <p role="alert" className="mt-2">
              {say(sttFailureText(models) ?? texts.keyboard)}
            </p>
            <Button kind="quiet" icon={<AgainIcon />} className="text-brand" onClick={() => listen()}>
              {say(texts.retry)}
            </Button>
          </>
        )}
      </div>
    ),
    ready: () =>
      needsAgreement ? (
        <MayLeaveNotice hasOthers={!models.models.every(isPhoneModel)} onAgree={agree} />
      ) : (
        <ListeningPanel state={state} level={model && isPhoneModel(model) ? undefined : dictation.level} />
      ),
  };

  return (
    <Sheet>
      <div className="mb-3 flex items-center gap-2 pl-1">
        <LayerTitle className="shrink-0 font-bold text-lg">{say(texts.title)}</LayerTitle>
        <span className="flex-1" />
        {models.models.length > 0 && (
          <button
            type="button"
            aria-label={say(texts.changeModel(model ? displayName(model, language) : say(texts.voiceModel)))}
            disabled={state.isBusy}
            onClick={changeModel}
            className="flex min-h-11 min-w-0 items-center gap-0.5 rounded-xl px-2 text-muted text-sm transition active:bg-raised"
          >
            <span className="truncate">{model ? displayName(model, language) : say(texts.voiceModel)}</span>
            <ChevronIcon className="shrink-0 text-lg" />
          </button>
        )}
        <IconButton
          icon={<CloseIcon />}
          label={say(commonTexts.close)}
          onClick={drop}
          className="-mr-2 text-muted"
        />
      </div>
      {bodies[phase]()}
      {(canListen || phase === "error" || hasText) && (
        <DictatedText
          dictation={dictation}
          state={state}
          canListen={canListen}
          isTyped={phase === "error"}
          onListen={listen}
          onDone={done}
        />
      )}
    </Sheet>
  );
}

function Waiting({ text }: { text: string }) {
  return (
    <p role="status" className="flex min-h-24 items-center justify-center gap-3 text-muted text-sm">
      <Spinner />
      {text}
    </p>
  );
}

function MayLeaveNotice({ hasOthers, onAgree }: { hasOthers: boolean; onAgree: () => void }) {
  const say = useText();
  return (
    <div className="text-sm">
      <p className="font-bold text-base">{say(texts.mayLeave)}</p>
      <p className="mt-1">{say(texts.mayLeaveBody)}</p>
      {hasOthers && <p className="mt-2 text-muted">{say(texts.offlineInstead)}</p>}
      <Button wide className="mt-4" icon={<MicIcon />} onClick={onAgree}>
        {say(texts.agree)}
      </Button>
    </div>
  );
}

function ListeningPanel({ state, level }: { state: DictationState; level?: () => number }) {
  const say = useText();
  const { listening, isBusy, seconds, errorKind } = state;
  return (
    <>
      <p className="flex items-center justify-center gap-2 font-semibold text-sm">
        {listening && <span aria-hidden className="size-2 rounded-full bg-danger" />}
        <span role="status" className={listening ? "text-brand" : "text-muted"}>
          {say(listening ? texts.listening : isBusy ? texts.oneMoment : texts.paused)}
        </span>
        <span role="timer" className="text-muted tabular-nums">
          {formatDurationMmSs(seconds * 1000)}
        </span>
      </p>
      <div className="mt-1">
        <AudioLevelBars isMoving={listening} progress={0} level={level} />
      </div>
      {errorKind && (
        <p role="alert" className="mt-2 rounded-xl bg-danger-soft px-3 py-2 text-danger text-sm">
          {say(errorTexts[errorKind])}
        </p>
      )}
    </>
  );
}
