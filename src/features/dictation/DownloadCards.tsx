import DownloadIcon from "~icons/material-symbols/download-rounded";
import ShieldIcon from "~icons/material-symbols/shield-outline-rounded";
import type { SttModelInfo } from "../../core/net/contract/dictation";
import { useLanguage, useText } from "../../core/ui/useText";
import { Button, Spinner } from "../../core/ui/widgets/Button";
import { ProgressBar } from "../../core/ui/widgets/ProgressBar";
import {
  type SttModelState,
  sttDownloadProgressText,
  sttDownloadStageText,
  sttFailureText,
} from "./SttModelState";
import { descriptionFor, displayName, languagesLabel, modeLabel } from "./sttModels";
import { texts } from "./texts";

interface DownloadOfferProps {
  model: SttModelInfo;
  state: SttModelState;
  onDownload: () => void;
}

/** Offers the download of a voice model that dictation needs. */
export function DownloadOffer({ model, state, onDownload }: DownloadOfferProps) {
  const say = useText();
  const language = useLanguage();
  const failure = sttFailureText(state);
  const about = [
    descriptionFor(model, language) || say(modeLabel(model)),
    languagesLabel(model, language),
    model.file_size > 0 && say(texts.about((model.file_size / 1024 / 1024).toFixed(0))),
  ].filter(Boolean);
  return (
    <div className="text-center">
      <p className="font-bold text-base">{displayName(model, language)}</p>
      <p className="mt-1 text-muted text-sm">{about.join(" · ")}</p>
      <p className="my-3 flex items-center gap-2 rounded-2xl bg-success-soft px-3 py-2 text-left text-sm text-success">
        <ShieldIcon className="shrink-0 text-lg" />
        {say(texts.offline)}
      </p>
      {failure && (
        <p role="alert" className="mb-3 text-danger text-sm">
          {say(failure)}
        </p>
      )}
      <Button wide icon={<DownloadIcon />} onClick={onDownload}>
        {say(texts.downloadAndStart)}
      </Button>
    </div>
  );
}

export function DownloadProgress({ state, onCancel }: { state: SttModelState; onCancel: () => void }) {
  const say = useText();
  return (
    <div>
      <p className="flex items-center justify-between gap-3 text-sm">
        <span className="flex items-center gap-2 font-semibold">
          <Spinner />
          {say(sttDownloadStageText(state))}
        </span>
        <span className="shrink-0 text-muted text-xs tabular-nums">
          {say(sttDownloadProgressText(state))}
        </span>
      </p>
      <ProgressBar value={state.progress} label={say(sttDownloadStageText(state))} className="mt-2" />
      <div className="-mr-3 text-right">
        <Button kind="quiet" className="px-3 text-danger" onClick={onCancel}>
          {say(texts.cancelDownload)}
        </Button>
      </div>
    </div>
  );
}
