import type { CardId } from "../../../core/db/ids";
import { escapeHtml, isBlankHtml } from "../../../core/text/html";
import { languageOfText } from "../../../core/text/languageOfText";
import { readableFormula } from "../../../core/text/readableFormula";
import { stripHtmlToSummary } from "../../../core/text/stripHtmlToSummary";
import type { Text } from "../../../core/text/Text";
import type { SpokenText } from "../../../platform/SystemVoice";
import { cutPassage } from "../../audio/cutPassage";
import type { DailyCardItem } from "../../cards/DailyCardItem";
import { askedMasks, spokenHtml } from "../../cards/spokenSide";
import { AnkiTokenStreamParser } from "../../render/AnkiTokenStreamParser";
import { splitAtAnswerRule } from "../../render/CardSide";
import type { FlowToken } from "../../render/contentTokens";
import { describeAskedMask } from "../../render/describeAskedMask";
import { startsByHand } from "../../render/view/media/AutoplayQueue";

export type CardAudioSegment = {
  readonly isBackSide: boolean;
  readonly estimatedMs: number;
} & (
  | ({ readonly kind: "speech" } & SpokenText)
  | { readonly kind: "sound"; readonly fileName: string }
  /** Silence, so that the learner can think. */
  | { readonly kind: "pause" }
);

/** The speech and sounds of one card. */
export interface CardAudioTrack {
  readonly cardId: CardId;
  readonly frontText: string;
  readonly backText: string;
  readonly segments: readonly CardAudioSegment[];
}

/** A Chinese character is a whole syllable, a letter far less. */
const charactersPerSecond = { wide: 3.2, narrow: 15 };
const thinkingMs = 1500;
const estimatedSoundMs = 3000;
/** In characters: a few sentences. The card shows them while they are read, and the learner can go there. */
const maxSpeechLength = 120;

/** Splits a card into segments: the words and sounds of each side, with a pause between the sides. */
export function buildCardAudioTrack(item: SpokenItem, say: (text: Text) => string): CardAudioTrack {
  const front = readSide(spokenHtml(item, false, say), false);
  const frontSounds = new Set(front.map(nameOfSound));
  const back = readSide(answerHtml(item, say), true).filter(
    (segment) => !frontSounds.has(nameOfSound(segment) ?? ""),
  );
  // Without an answer to hear, the question would be pointless.
  const asked = back.length > 0 ? askedMasks(item).map((mask) => say(describeAskedMask(mask))) : [];
  front.push(...readSide(asked.join(" "), false));
  const pause: CardAudioSegment[] =
    front.length > 0 && back.length > 0
      ? [{ kind: "pause", isBackSide: false, estimatedMs: thinkingMs }]
      : [];
  const [frontText, backText] = [wordsOf(front), wordsOf(back)];
  // On a card of nothing but numbers, they are read in the app's language.
  const nearbyLang = languageOfText(`${frontText} ${backText}`) ?? say({ zh: "zh", en: "en" });
  const withLanguage = (segment: CardAudioSegment) =>
    segment.kind === "speech" && !languageOfText(segment.text) ? { ...segment, nearbyLang } : segment;
  return {
    cardId: item.card.id,
    frontText,
    backText,
    segments: [...front, ...pause, ...back].map(withLanguage),
  };
}

function speakingMs(text: string): number {
  const wide = text.match(/[\u3040-\u9fff\uac00-\ud7af]/g)?.length ?? 0;
  const seconds = wide / charactersPerSecond.wide + (text.length - wide) / charactersPerSecond.narrow;
  return 1000 * Math.min(Math.max(seconds, 1), 60);
}

type SpokenItem = Pick<DailyCardItem, "rendered"> & { readonly card: { readonly id: CardId } };

const nameOfSound = (segment: CardAudioSegment) => (segment.kind === "sound" ? segment.fileName : undefined);

const wordsOf = (segments: readonly CardAudioSegment[]) =>
  segments.flatMap((segment) => (segment.kind === "speech" ? segment.text : [])).join(" ");

/**
 * Returns the part of the back to read. A question with an input field or masks has different HTML on the
 * back, so it is not recognized as repeated. The back is cut at its `<hr>` instead, or the question would be
 * read twice.
 */
function answerHtml(item: SpokenItem, say: (text: Text) => string): string {
  const { questionHtml } = item.rendered;
  const html = spokenHtml(item, true, say);
  const answer = splitAtAnswerRule(html)?.answer ?? "";
  if (questionHtml.includes("data-io-data=")) return answer;
  const hasField = /<input\b[^<>]*\bdata-field=/i.test(questionHtml);
  return hasField && !isBlankHtml(answer) ? answer : html;
}

/** Puts hints in brackets. Without them, a hint would read as a word of the sentence. */
const markHints = (html: string) =>
  html.replace(/(<span class="cloze" data-cloze=[^<>]*>)([^[<>][^<>]*)(?=<\/span>)/g, "$1[$2]");

function readSide(html: string, isBackSide: boolean): CardAudioSegment[] {
  const tokens = AnkiTokenStreamParser.parse(markHints(html));
  const passages = new Set(
    tokens.flatMap((token) =>
      token.kind === "tts" ? [token.text, ...linesOf(token.source.replace(/\[[^[\]]*\]/g, ""))] : [],
    ),
  );
  const segments: CardAudioSegment[] = [];
  const addSpeech = (passage: SpokenText) => {
    for (const { text, lang, speed } of cutPassage(passage, maxSpeechLength)) {
      segments.push({ kind: "speech", text, lang, speed, isBackSide, estimatedMs: speakingMs(text) });
    }
  };
  let text = "";
  const addText = () => {
    // Text that the card also marks for speech is read there, in the right language.
    addSpeech({
      text: linesOf(text)
        .filter((line) => !passages.has(line))
        .join("\n"),
    });
    text = "";
  };
  for (const token of tokens) {
    if (token.kind === "tts") {
      addText();
      addSpeech(token);
    } else if (token.kind === "audio" && !startsByHand(token)) {
      addText();
      segments.push({ kind: "sound", fileName: token.fileName, isBackSide, estimatedMs: estimatedSoundMs });
    } else text += readableHtml(token);
  }
  addText();
  return segments;
}

function readableHtml(token: FlowToken): string {
  if (token.kind === "text") return token.text;
  if (token.kind === "code")
    return token.inline ? escapeHtml(token.code) : `<div>${escapeHtml(token.code)}</div>`;
  if (token.kind === "math") return escapeHtml(readableFormula(token.latex ?? ""));
  const labels =
    token.kind === "occlusion" ? token.shapes.map(({ text = "" }) => `<br>${escapeHtml(text)}`) : [];
  return `${labels.join("")} `;
}

const linesOf = (html: string): string[] =>
  html.split(/(?=<(?:br|hr|\/?(?:div|p|li|tr|td|th|h\d))\b)/i).map(stripHtmlToSummary);

/** When a segment starts, in milliseconds. For the number of segments, returns the length of the track. */
export const startOfSegment = ({ segments }: CardAudioTrack, index: number): number =>
  segments.slice(0, index).reduce((sum, { estimatedMs }) => sum + estimatedMs, 0);
