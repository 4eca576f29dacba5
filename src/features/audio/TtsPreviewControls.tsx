import CheckIcon from "~icons/material-symbols/check-rounded";
import CloseIcon from "~icons/material-symbols/close-rounded";
import StopIcon from "~icons/material-symbols/stop-rounded";
import VolumeIcon from "~icons/material-symbols/volume-up-rounded";
import { commonTexts } from "../../core/ui/commonTexts";
import { useText } from "../../core/ui/useText";
import { AudioLevelBars } from "../../core/ui/widgets/AudioLevelBars";
import { RoundButton } from "../../core/ui/widgets/RoundButton";
import { texts } from "./texts";

interface TtsPreviewControlsProps {
  isPlaying: boolean;
  onPlay: () => void;
  onCancel: () => void;
  /** Without it, the button to confirm is disabled. */
  onConfirm?: () => void;
}

/** Buttons to play, confirm or cancel a speech passage. */
export function TtsPreviewControls({ isPlaying, onPlay, onCancel, onConfirm }: TtsPreviewControlsProps) {
  const say = useText();
  return (
    <div className="w-full">
      {/* Hidden above an open keyboard, where the text needs the space. */}
      <div className="mb-2 [@media(max-height:30rem)]:hidden">
        <AudioLevelBars isMoving={isPlaying} progress={0} />
      </div>
      <div className="flex items-start justify-evenly">
        <RoundButton icon={<CloseIcon />} label={say(commonTexts.cancel)} onClick={onCancel} />
        <RoundButton
          icon={isPlaying ? <StopIcon /> : <VolumeIcon />}
          label={say(isPlaying ? texts.stopPreview : texts.preview)}
          kind="main"
          isLive={isPlaying}
          onClick={onPlay}
        />
        <RoundButton
          icon={<CheckIcon />}
          label={say(commonTexts.confirm)}
          disabled={!onConfirm}
          onClick={() => onConfirm?.()}
        />
      </div>
    </div>
  );
}
