import { isCloze, isImageOcclusion } from "../../../core/db/notetypes/notetypeKinds";
import { replaceClozeMarkers, revealClozes, scanClozeMarkers } from "../../../core/text/cloze";
import { decodeEntities } from "../../../core/text/html";
import { readableFormula } from "../../../core/text/readableFormula";
import { stripHtmlToSummary } from "../../../core/text/stripHtmlToSummary";
import type { Text } from "../../../core/text/Text";
import type { DailyCardItem } from "../../cards/DailyCardItem";
import { templateWords } from "../../notetypes/notetypeDisplayName";
import { AnkiTokenStreamParser } from "../../render/AnkiTokenStreamParser";
import { answerSideSections, splitAtAnswerRule } from "../../render/CardSide";
import type {
  AudioContentToken,
  FlowToken,
  ImageContentToken,
  OcclusionContentToken,
  TtsContentToken,
} from "../../render/contentTokens";
import { listBlank } from "../../render/listBlank";
import { isVideo } from "../../render/view/media/AutoplayQueue";

/** What a card holds besides plain text, in the order in which lists name it. */
const cardContentKinds = [
  "imageOcclusion",
  "cloze",
  "video",
  "image",
  "audio",
  "tts",
  "latex",
  "code",
] as const;
export type CardContentKind = (typeof cardContentKinds)[number];

/** A card in a few words. Blanks stand in the texts as markers, for `ClozeLine` to draw. */
export interface CardContentSummary {
  /** Empty for a card without words. */
  readonly front: string;
  /** What a built-in template says there beside the note is in the learner's language. */
  readonly back: Text;
  readonly kinds: readonly CardContentKind[];
  readonly firstImage?: string;
  readonly firstSound?: AudioContentToken | TtsContentToken;
}

/** Lists show plain text: a screen full of rendered cards would scroll slowly, and say less. */
export function buildCardContentSummary(item: DailyCardItem): CardContentSummary {
  const { notetype, note, fieldValues, rendered } = item;
  const { questionHtml, answerHtml } = rendered;
  const tokens = AnkiTokenStreamParser.parse(note.flds.join("\n"));
  const isMasked = isImageOcclusion(notetype);
  const answer = isMasked
    ? (splitAtAnswerRule(answerHtml)?.answer ?? "")
    : answerSideSections({ html: answerHtml, questionHtml, fieldValues }).answer;
  const front = isMasked
    ? firstOf(note.flds.filter((text) => !/image-occlusion:|<img\b/.test(text)))
    : summariseSide(markBlanks(questionHtml)) || summariseSide(markClozes(note.flds[0] ?? ""));
  const { zh, en } = templateWords(revealClozes(answer).replace(explanation, " · $&"));
  const back = summariseSide(zh);
  return {
    front,
    back: { zh: back, en: en === zh ? back : summariseSide(en) },
    kinds: cardContentKinds.filter((kind) => kindTests[kind](tokens, item)),
    firstImage: tokens.find(isPicture)?.src,
    firstSound: tokens.find((token) => isSound(token) || token.kind === "tts") as
      | AudioContentToken
      | TtsContentToken
      | undefined,
  };
}

/** What the built-in template for choices says behind the right answer. */
const explanation = '<div class="choice-explanation">';

const firstOf = (texts: readonly string[]) => texts.map(stripHtmlToSummary).find(Boolean) ?? "";

/** The places on a question side where an answer is hidden. */
const hiddenAnswer =
  /<span class="cloze" data-cloze="([^"]*)"[^<>]*>.*?<\/span>|<input\b[^<>]*\bdata-cloze="([^"]*)"[^<>]*>/gs;

const markBlanks = (html: string) =>
  html.replace(hiddenAnswer, (_, shown?: string, typed?: string) =>
    listBlank(escapeText(summariseSide(decodeEntities(shown ?? typed ?? "")))),
  );

/** For a card that its template leaves empty, such as one whose blank was taken away. */
const markClozes = (text: string) =>
  replaceClozeMarkers(text, ({ content }) => listBlank(escapeText(summariseSide(revealClozes(content)))));

/** A button with what it uncovers. */
const hint = /<a class="hint".*?<\/a>\s*<div class="hint".*?<\/div>/gs;

function summariseSide(html: string): string {
  const pieces = AnkiTokenStreamParser.parse(html.replace(hint, "")).map((token) => {
    if (token.kind === "text") return token.text;
    if (token.kind === "math") return escapeText(readableFormula(token.latex ?? ""));
    return token.kind === "code" ? escapeText(token.code) : " ";
  });
  return stripHtmlToSummary(pieces.join(""));
}

const escapeText = (text: string) => text.replaceAll("&", "&amp;").replaceAll("<", "&lt;");

const isPicture = (token: FlowToken): token is ImageContentToken | OcclusionContentToken =>
  token.kind === "image" || token.kind === "occlusion";
const isFilm = (token: FlowToken) => token.kind === "audio" && isVideo(token);
const isSound = (token: FlowToken) => token.kind === "audio" && !isVideo(token);

const kindTests: Record<CardContentKind, (tokens: readonly FlowToken[], item: DailyCardItem) => boolean> = {
  imageOcclusion: (_, { notetype }) => isImageOcclusion(notetype),
  cloze: (_, { notetype, note }) =>
    isCloze(notetype) ||
    (!isImageOcclusion(notetype) && note.flds.some((text) => scanClozeMarkers(text).length > 0)),
  video: (tokens) => tokens.some(isFilm),
  image: (tokens, { notetype }) => !isImageOcclusion(notetype) && tokens.some(isPicture),
  audio: (tokens) => tokens.some(isSound),
  tts: (tokens) => tokens.some((token) => token.kind === "tts"),
  latex: (tokens) => tokens.some((token) => token.kind === "math"),
  code: (tokens) => tokens.some((token) => token.kind === "code"),
};
