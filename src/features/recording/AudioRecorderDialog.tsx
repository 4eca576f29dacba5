import { useEffect, useLayoutEffect, useState, useSyncExternalStore } from "react";
import FileIcon from "~icons/material-symbols/audio-file-outline-rounded";
import CheckIcon from "~icons/material-symbols/check-rounded";
import CloseIcon from "~icons/material-symbols/close-rounded";
import MicIcon from "~icons/material-symbols/mic-rounded";
import PauseIcon from "~icons/material-symbols/pause-rounded";
import PlayIcon from "~icons/material-symbols/play-arrow-rounded";
import AgainIcon from "~icons/material-symbols/refresh-rounded";
import TrimIcon from "~icons/material-symbols/tune-rounded";
import { useAtomValue } from "../../core/state/atom";
import { clockProvider } from "../../core/state/services";
import { commonTexts } from "../../core/ui/commonTexts";
import { blockDoubleTap } from "../../core/ui/doubleTap";
import { takeLostFocus } from "../../core/ui/navigator/focusTitle";
import { useNavigator } from "../../core/ui/navigator/navigatorProvider";
import { useOnOpen } from "../../core/ui/useOnOpen";
import { useText } from "../../core/ui/useText";
import { AudioLevelBars } from "../../core/ui/widgets/AudioLevelBars";
import { IconButton } from "../../core/ui/widgets/IconButton";
import { LayerTitle } from "../../core/ui/widgets/LayerTitle";
import { RoundButton } from "../../core/ui/widgets/RoundButton";
import { openDevicePlayer } from "../../platform/SoundPlayer";
import { startDeviceRecording } from "../../platform/SoundRecorder";
import { decodeSound } from "../../platform/soundFiles";
import { AudioFilePickerSheet } from "./AudioFilePickerSheet";
import { AudioRecorderNotifier, type AudioRecorderState } from "./AudioRecorderNotifier";
import { formatDurationMmSs } from "./formatTimes";
import { audioTrimPage } from "./pages";
import { texts } from "./texts";

interface AudioRecorderDialogProps {
  onClose: (sound?: File) => void;
  /** Called with whether there is a recording that would be lost. */
  onSound?: (hasSound: boolean) => void;
}

/** Starts recording at once, and closes with the sound for the card. */
export function AudioRecorderDialog({ onClose, onSound }: AudioRecorderDialogProps) {
  const say = useText();
  const navigator = useNavigator();
  const clock = useAtomValue(clockProvider);
  const [recorder] = useState(
    () =>
      new AudioRecorderNotifier({
        clock,
        startRecording: startDeviceRecording,
        openPlayer: openDevicePlayer,
        measure: async (file) => (await decodeSound(file)).length,
      }),
  );
  const state = useSyncExternalStore(recorder.subscribe, recorder.getState);
  useOnOpen(() => void recorder.start());
  useEffect(() => () => recorder.release(), [recorder]);

  const isCompleted = state.status === "completed";
  // biome-ignore lint/correctness/useExhaustiveDependencies: "Save" appears in the place of "Finish"
  useLayoutEffect(blockDoubleTap, [isCompleted]);

  const hasSound = state.elapsed > 0;
  useEffect(() => onSound?.(hasSound), [onSound, hasSound]);

  const pickFile = async () => {
    recorder.pause();
    const file = await navigator.showSheet<File>((choose) => <AudioFilePickerSheet onChoose={choose} />);
    if (file) onClose(file);
  };
  const trim = async () => {
    if (!state.file) return;
    if (state.isPlaying) await recorder.togglePreview();
    const trimmed = await navigator.push(audioTrimPage, { file: state.file });
    if (trimmed) onClose(trimmed);
  };

  return (
    <div className="relative text-center">
      <IconButton
        icon={<CloseIcon />}
        label={say(commonTexts.cancel)}
        onClick={() => onClose()}
        className="absolute -top-2 -right-2 text-muted"
      />
      {state.error && (
        <p
          role="alert"
          className="mr-10 mb-3 rounded-xl bg-danger-soft px-3 py-2 text-left text-danger text-sm"
        >
          {say(state.error)}
        </p>
      )}
      {isCompleted ? (
        <AudioRecordingDonePanel
          state={state}
          onPlay={() => recorder.togglePreview()}
          onAgain={() => recorder.restart()}
          onTrim={trim}
          onSave={() => onClose(state.file)}
        />
      ) : (
        <AudioRecordingPanel
          state={state}
          level={recorder.level}
          onRecord={() => {
            if (state.status === "recording") recorder.pause();
            else if (state.status === "paused") recorder.resume();
            else void recorder.start();
          }}
          onFinish={() => recorder.finish()}
          onPickFile={pickFile}
        />
      )}
    </div>
  );
}

interface AudioRecordingPanelProps {
  state: AudioRecorderState;
  level: () => number;
  onRecord: () => void;
  onFinish: () => void;
  onPickFile: () => void;
}

function AudioRecordingPanel({ state, level, onRecord, onFinish, onPickFile }: AudioRecordingPanelProps) {
  const say = useText();
  const isRecording = state.status === "recording";
  const title = isRecording ? texts.recording : state.status === "paused" ? texts.paused : texts.ready;
  return (
    <>
      <LayerTitle ref={takeLostFocus} className="font-bold text-lg">
        {say(title)}
      </LayerTitle>
      <p role="timer" className="mt-3 font-bold text-4xl tabular-nums">
        {formatDurationMmSs(state.elapsed)}
      </p>
      <div className="my-4">
        <AudioLevelBars isMoving={isRecording} progress={0} level={level} />
      </div>
      <div className="flex items-start justify-evenly">
        <RoundButton icon={<FileIcon />} label={say(texts.pickFile)} onClick={onPickFile} />
        <RoundButton
          icon={isRecording ? <PauseIcon /> : <MicIcon />}
          label={say(isRecording ? texts.pause : texts.record)}
          kind="main"
          isLive={isRecording}
          disabled={state.isBusy}
          onClick={onRecord}
        />
        <RoundButton
          icon={<CheckIcon />}
          label={say(texts.finish)}
          disabled={state.elapsed === 0 || state.isBusy}
          onClick={onFinish}
        />
      </div>
    </>
  );
}

interface AudioRecordingDonePanelProps {
  state: AudioRecorderState;
  onPlay: () => void;
  onAgain: () => void;
  onTrim: () => void;
  onSave: () => void;
}

function AudioRecordingDonePanel({ state, onPlay, onAgain, onTrim, onSave }: AudioRecordingDonePanelProps) {
  const say = useText();
  const { isPlaying, position, duration } = state;
  const progress = duration < 1 ? 0 : Math.min(position / duration, 1);
  const time = formatDurationMmSs(duration);
  return (
    <>
      <LayerTitle ref={takeLostFocus} className="font-bold text-lg">
        {say(texts.completed)}
      </LayerTitle>
      <p className="mt-1 text-muted text-sm">{say(texts.length(time))}</p>
      <div className="mt-4">
        <AudioLevelBars isMoving={false} progress={progress} />
      </div>
      <div className="mt-1 mb-4 flex items-center justify-center gap-1">
        <IconButton
          icon={isPlaying ? <PauseIcon /> : <PlayIcon />}
          label={say(isPlaying ? texts.pause : texts.play)}
          onClick={onPlay}
          className="text-3xl text-brand"
        />
        <span className="text-sm text-muted tabular-nums">
          {formatDurationMmSs(position)} / {time}
        </span>
      </div>
      <div className="flex items-start justify-evenly">
        <RoundButton icon={<AgainIcon />} label={say(texts.recordAgain)} onClick={onAgain} />
        <RoundButton icon={<TrimIcon />} label={say(texts.edit)} onClick={onTrim} />
        <RoundButton icon={<CheckIcon />} label={say(texts.save)} kind="main" onClick={onSave} />
      </div>
    </>
  );
}
