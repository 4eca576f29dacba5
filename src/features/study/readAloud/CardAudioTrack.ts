import type { CardId } from "../../../core/db/ids";
import { autoplayTokens } from "../../anki/domain/render/view/AutoplayQueue";
import type { DailyCardItem } from "../card/DailyCardItem";
import { spokenSide } from "../card/spokenSide";

export type CardAudioSegment = {
  readonly isBackSide: boolean;
  readonly estimatedMs: number;
} & (
  | { readonly kind: "speech"; readonly text: string }
  | { readonly kind: "sound"; readonly fileName: string }
  /** The silence in which the learner thinks. */
  | { readonly kind: "pause" }
);

/** What is heard of one card. */
export interface CardAudioTrack {
  readonly cardId: CardId;
  readonly frontText: string;
  readonly backText: string;
  readonly segments: readonly CardAudioSegment[];
}

const charactersPerSecond = 3.2;
const thinkingMs = 1500;
const usualSoundMs = 3000;

const speakingMs = (text: string) => 1000 * Math.min(Math.max(text.length / charactersPerSecond, 1), 60);

/** Each side's words, then its sound files; between the sides a pause. */
export function buildCardAudioTrack(item: SpokenItem): CardAudioTrack {
  const front = readSide(item, false);
  const back = readSide(item, true);
  const pause: CardAudioSegment[] =
    front.segments.length > 0 && back.segments.length > 0
      ? [{ kind: "pause", isBackSide: false, estimatedMs: thinkingMs }]
      : [];
  return {
    cardId: item.card.id,
    frontText: front.text,
    backText: back.text,
    segments: [...front.segments, ...pause, ...back.segments],
  };
}

type SpokenItem = Pick<DailyCardItem, "card" | "rendered">;

function readSide(item: SpokenItem, isBackSide: boolean) {
  const { questionTokens, answerTokens } = item.rendered;
  const text = spokenSide(item, isBackSide);
  const segments: CardAudioSegment[] = [];
  if (text) segments.push({ kind: "speech", text, isBackSide, estimatedMs: speakingMs(text) });
  const tokens = isBackSide ? answerTokens : questionTokens;
  for (const token of autoplayTokens({ tokens, isAnswerSide: isBackSide, replayq: false }))
    if (token.kind === "audio")
      segments.push({ kind: "sound", fileName: token.fileName, isBackSide, estimatedMs: usualSoundMs });
  return { text, segments };
}

/** Where a segment begins, or, with the number of segments, how long the track is. */
export const startOfSegment = ({ segments }: CardAudioTrack, index: number): number =>
  segments.slice(0, index).reduce((sum, { estimatedMs }) => sum + estimatedMs, 0);
