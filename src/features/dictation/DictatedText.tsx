import CheckIcon from "~icons/material-symbols/check-rounded";
import MicIcon from "~icons/material-symbols/mic-rounded";
import PauseIcon from "~icons/material-symbols/pause-rounded";
import AgainIcon from "~icons/material-symbols/refresh-rounded";
import { useText } from "../../core/ui/useText";
import { Spinner } from "../../core/ui/widgets/Button";
import { RoundButton } from "../../core/ui/widgets/RoundButton";
import type { Dictation, DictationState } from "./Dictation";
import { TranscriptBox } from "./TranscriptBox";
import { texts } from "./texts";

interface DictatedTextProps {
  dictation: Dictation;
  state: DictationState;
  canListen: boolean;
  /** The device has no speech recognition, so the learner types the text. */
  isTyped: boolean;
  onListen: (how?: { fromStart: boolean }) => void;
  onDone: () => void;
}

/** The text so far, with buttons to continue, start over and finish. */
export function DictatedText({ dictation, state, canListen, isTyped, onListen, onDone }: DictatedTextProps) {
  const say = useText();
  const { listening, isBusy, seconds } = state;
  const hasText = dictation.text !== "";
  /** After a pause, most learners are finished, so "Done" is the main button. */
  const isFilled = hasText && !listening && !isBusy;
  const silence =
    listening || isBusy ? texts.speakClearly : seconds > 0 ? texts.nothingSaid : texts.tapToBegin;
  return (
    <div className="mt-3">
      <TranscriptBox
        state={state}
        placeholder={say(isTyped ? texts.typeHere : silence)}
        onWrite={(text) => dictation.write(text)}
      />
      <div className="mt-4 flex items-start justify-evenly">
        {canListen && (
          <>
            <RoundButton
              icon={<AgainIcon />}
              label={say(texts.startOver)}
              disabled={isBusy || (!hasText && !listening)}
              onClick={() => onListen({ fromStart: true })}
            />
            <RoundButton
              icon={listening ? <PauseIcon /> : <MicIcon />}
              label={say(listening ? texts.pause : hasText ? texts.resume : texts.speak)}
              kind={isFilled ? undefined : "main"}
              isLive={listening}
              disabled={isBusy}
              onClick={() => (listening ? dictation.pause() : onListen())}
            />
          </>
        )}
        <RoundButton
          icon={isBusy && hasText ? <Spinner /> : <CheckIcon />}
          label={say(texts.done)}
          kind={isFilled || isTyped ? "main" : undefined}
          // Models that recognize whole sentences have no text yet during the first one.
          disabled={(!hasText && !listening) || isBusy}
          onClick={onDone}
        />
      </div>
    </div>
  );
}
