import VoiceIcon from "~icons/material-symbols/record-voice-over-outline-rounded";
import { useText } from "../../../core/ui/useText";
import { keepOptionLetters } from "../../render/keepOptionLetters";
import type { CardAudioSegment } from "./CardAudioTrack";
import { linesAround } from "./linesAround";
import { texts } from "./texts";

interface ReadAloudContentCardProps {
  segments: readonly CardAudioSegment[];
  /** The segment that is playing. */
  index: number;
}

/** Shows the text that is being read, with the lines before and after it. */
export function ReadAloudContentCard({ segments, index }: ReadAloudContentCardProps) {
  const say = useText();
  const { previous, current, next } = linesAround(segments, index);
  if (!current) return null;
  return (
    <section className="w-full rounded-2xl border border-line/50 bg-surface/60 px-5 py-4">
      <h2 className="mb-2 flex items-center gap-1.5 font-semibold text-brand text-xs">
        <VoiceIcon className="text-sm" />
        {say(texts.content)}
      </h2>
      {previous && <p className="mb-1 line-clamp-2 text-muted text-sm">{previous}</p>}
      <p
        key={current}
        className="line-clamp-6 font-semibold text-base leading-snug transition-opacity duration-250 starting:opacity-0"
      >
        {keepOptionLetters(current)}
      </p>
      {next && <p className="mt-1 line-clamp-2 text-muted text-sm">{next}</p>}
    </section>
  );
}
