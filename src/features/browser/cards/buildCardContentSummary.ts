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

/** Kinds of content besides plain text, in the order in which lists show them. */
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

/** A card as plain text. Blanks are marked, and `ClozeLine` renders these marks. */
export interface CardContentSummary {
  /** Empty if the card has no text. */
  readonly front: string;
  /** In both languages, since built-in templates add words of their own, such as "Correct answer". */
  readonly back: Text;
  readonly kinds: readonly CardContentKind[];
  readonly firstImage?: string;
  readonly firstSound?: AudioContentToken | TtsContentToken;
}

/** Summarizes a card as plain text for lists. Rendered cards would scroll slowly, and fewer would fit. */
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

/** Precedes the explanation in the built-in template for choices. */
const explanation = '<div class="choice-explanation">';

const firstOf = (texts: readonly string[]) => texts.map(stripHtmlToSummary).find(Boolean) ?? "";

/** Blanks on a question side. `data-cloze` is the hidden answer. */
const hiddenAnswer =
  /<span class="cloze" data-cloze="([^"]*)"[^<>]*>.*?<\/span>|<input\b[^<>]*\bdata-cloze="([^"]*)"[^<>]*>/gs;

const markBlanks = (html: string) =>
  html.replace(hiddenAnswer, (_, shown?: string, typed?: string) =>
    listBlank(escapeText(summariseSide(decodeEntities(shown ?? typed ?? "")))),
  );

/** Marks the blanks of a field, for cards that render empty, such as after their blank was deleted. */
const markClozes = (text: string) =>
  replaceClozeMarkers(text, ({ content }) => listBlank(escapeText(summariseSide(revealClozes(content)))));

/** A hint: its link, and the text that the link reveals. */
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
