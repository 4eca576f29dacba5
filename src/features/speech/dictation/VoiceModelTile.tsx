import type { ReactNode } from "react";
import LiveIcon from "~icons/material-symbols/bolt-rounded";
import CheckIcon from "~icons/material-symbols/check-rounded";
import DeleteIcon from "~icons/material-symbols/delete-outline-rounded";
import DownloadIcon from "~icons/material-symbols/download-rounded";
import WaveIcon from "~icons/material-symbols/graphic-eq-rounded";
import type { SttModelInfo } from "../../../core/net/contract/dictation";
import { clamp } from "../../../core/text/clamp";
import { classes } from "../../../core/ui/classes";
import { useLanguage, useText } from "../../../core/ui/useText";
import { Button } from "../../../core/ui/widgets/Button";
import { Chip } from "../../../core/ui/widgets/Chip";
import { IconButton } from "../../../core/ui/widgets/IconButton";
import { DownloadProgress } from "./DownloadCards";
import type { SttModelState } from "./SttModelState";
import {
  descriptionFor,
  displayName,
  isStreaming,
  languagesLabel,
  modeLabel,
  phoneLanguageOf,
} from "./sttModels";
import { texts } from "./texts";

interface VoiceModelTileProps {
  model: SttModelInfo;
  state: SttModelState;
  /** A tap anywhere takes the model; otherwise it has buttons for what can be done with it. */
  onSelect?: () => void;
  onEnable?: () => void;
  onDownload?: () => void;
  onCancel: () => void;
  onDelete: () => void;
}

/** One voice model: what it knows, and where it stands. */
export function VoiceModelTile({
  model,
  state,
  onSelect,
  onEnable,
  onDownload,
  onCancel,
  onDelete,
}: VoiceModelTileProps) {
  const say = useText();
  const language = useLanguage();
  const isPhone = phoneLanguageOf(model) !== undefined;
  const isInstalled = state.installedCodes.has(model.model_code);
  const isActive = state.activeCode === model.model_code;
  const isDownloading = state.downloadingCode === model.model_code;
  const size = model.file_size > 0 ? `${(model.file_size / 1024 / 1024).toFixed(1)}\u00a0MB` : undefined;

  const standing: ReactNode = isDownloading ? null : isActive ? (
    <Chip tone="brand" icon={<CheckIcon />}>
      {say(texts.inUse)}
    </Chip>
  ) : onSelect ? (
    <span className="flex items-center gap-1 font-semibold text-brand text-xs">
      {isPhone || isInstalled
        ? say(texts.tapToSwitch)
        : [<DownloadIcon key="icon" />, size ?? say(texts.download)]}
    </span>
  ) : (
    <Button kind="secondary" className="px-4" onClick={isPhone || isInstalled ? onEnable : onDownload}>
      {say(isPhone || isInstalled ? texts.enable : texts.download)}
    </Button>
  );
  const about = (
    <>
      <span className="mt-0.5 shrink-0 text-brand text-xl">
        {isStreaming(model) ? <LiveIcon /> : <WaveIcon />}
      </span>
      <span className="min-w-0 flex-1">
        <span className="flex flex-wrap items-center gap-x-2 font-semibold text-base">
          {displayName(model, language)}
          {model.is_default === 1 && <Chip tone="warning">{say(texts.recommended)}</Chip>}
        </span>
        <span className="mt-0.5 block text-muted text-sm">{descriptionFor(model, language)}</span>
        {!isPhone && (
          <span className="mt-1 block text-muted text-xs">
            {[
              languagesLabel(model, language),
              say(modeLabel(model)),
              say(texts.accuracy(clamp(model.accuracy_level, 1, 5))),
              // To download it, the size stands beside it.
              !onSelect || isInstalled ? size : undefined,
            ]
              .filter(Boolean)
              .join(" · ")}
          </span>
        )}
      </span>
    </>
  );
  const row = "flex min-w-0 flex-1 items-start gap-3 text-left";
  return (
    <li
      className={classes(
        "rounded-[1.25rem] border p-3.5 transition-colors duration-200",
        isActive ? "border-brand bg-brand-soft/50" : "border-line/60 bg-surface",
      )}
    >
      <div className="flex items-center gap-2">
        {onSelect && !isDownloading ? (
          <button type="button" aria-pressed={isActive} onClick={onSelect} className={row}>
            {about}
            <span className="shrink-0 self-center">{standing}</span>
          </button>
        ) : (
          <>
            <div className={row}>{about}</div>
            {standing}
          </>
        )}
        {isInstalled && !isDownloading && (!isActive || !onSelect) && (
          <IconButton
            icon={<DeleteIcon />}
            label={say(texts.deleteModel)}
            className="-mr-2 text-muted"
            onClick={onDelete}
          />
        )}
      </div>
      {isDownloading && (
        <div className="mt-3 -mb-2">
          <DownloadProgress state={state} onCancel={onCancel} />
        </div>
      )}
    </li>
  );
}
