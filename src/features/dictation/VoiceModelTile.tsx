import LiveIcon from "~icons/material-symbols/bolt-rounded";
import DeleteIcon from "~icons/material-symbols/delete-outline-rounded";
import DownloadIcon from "~icons/material-symbols/download-rounded";
import WaveIcon from "~icons/material-symbols/graphic-eq-rounded";
import { clamp } from "../../core/text/clamp";
import { useLanguage, useText } from "../../core/ui/useText";
import { Chip } from "../../core/ui/widgets/Chip";
import { IconButton } from "../../core/ui/widgets/IconButton";
import { VoiceTile } from "../../core/ui/widgets/VoiceTile";
import { DownloadProgress } from "./DownloadCards";
import type { SttModelState } from "./SttModelState";
import {
  descriptionFor,
  displayName,
  isPhoneModel,
  isStreaming,
  languagesLabel,
  modeLabel,
  type VoiceModel,
} from "./sttModels";
import { texts } from "./texts";

interface VoiceModelTileProps {
  model: VoiceModel;
  state: SttModelState;
  /** Activates the model, or downloads it first. */
  onSelect: () => void;
  onCancel: () => void;
  onDelete: () => void;
}

/** A voice model in the list, with its properties and state. */
export function VoiceModelTile({ model, state, onSelect, onCancel, onDelete }: VoiceModelTileProps) {
  const say = useText();
  const language = useLanguage();
  const offered = isPhoneModel(model) ? undefined : model;
  const isInstalled = state.installedCodes.has(model.model_code);
  const isDownloading = state.downloadingCode === model.model_code;
  const figures = offered && [
    languagesLabel(offered, language),
    say(modeLabel(offered)),
    say(texts.accuracy(clamp(offered.accuracy_level, 1, 5))),
    offered.file_size > 0 && `${(offered.file_size / 1024 / 1024).toFixed(1)}\u00a0MB`,
  ];
  const action = isInstalled
    ? { icon: <DeleteIcon />, label: texts.deleteModel, onClick: onDelete, className: "text-muted" }
    : { icon: <DownloadIcon />, label: texts.download, onClick: onSelect, className: "text-brand" };
  return (
    <VoiceTile
      icon={isStreaming(model) ? <LiveIcon /> : <WaveIcon />}
      name={displayName(model, language)}
      chips={offered?.is_default === 1 && <Chip tone="success">{say(texts.recommended)}</Chip>}
      detail={descriptionFor(model, language)}
      figures={figures?.filter(Boolean).join(" · ")}
      selected={state.activeCode === model.model_code}
      onTap={() => !isDownloading && onSelect()}
      actions={offered && !isDownloading && <IconButton {...action} label={say(action.label)} />}
    >
      {isDownloading && (
        <div className="px-3.5 pb-1">
          <DownloadProgress state={state} onCancel={onCancel} />
        </div>
      )}
    </VoiceTile>
  );
}
