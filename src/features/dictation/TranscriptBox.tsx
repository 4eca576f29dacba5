import { useEffect, useRef } from "react";
import { joinSpeech } from "../../core/text/joinSpeech";
import { useText } from "../../core/ui/useText";
import type { DictationState } from "./Dictation";
import { texts } from "./texts";

interface TranscriptBoxProps {
  state: DictationState;
  placeholder: string;
  onWrite: (text: string) => void;
}

const look =
  "h-[min(9rem,22dvh)] w-full overflow-y-auto overscroll-contain rounded-2xl border bg-raised/50 px-4 py-3 text-base";

/** The dictated text. It can be edited during pauses. */
export function TranscriptBox({ state, placeholder, onWrite }: TranscriptBoxProps) {
  const say = useText();
  const { listening, isBusy, committedText, partialText } = state;
  const box = useRef<HTMLDivElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: scrolls down for each new word
  useEffect(() => {
    box.current?.scrollTo({ top: box.current.scrollHeight });
  }, [committedText, partialText]);
  if (!listening && !isBusy) {
    return (
      <textarea
        value={committedText}
        aria-label={say(texts.yourText)}
        placeholder={placeholder}
        onChange={(event) => onWrite(event.target.value)}
        className={`${look} block resize-none border-line/70 outline-none transition-colors placeholder:text-muted/60 focus:border-brand`}
      />
    );
  }
  // Includes the space between both parts, if there will be one.
  const joined = joinSpeech(committedText, partialText);
  return (
    <div ref={box} className={`${look} whitespace-pre-wrap border-brand/60`}>
      {committedText}
      <em className="text-brand">{joined.slice(committedText.length)}</em>
      {!joined && <span className="text-muted/60">{placeholder}</span>}
    </div>
  );
}
