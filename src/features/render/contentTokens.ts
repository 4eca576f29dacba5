import type { OcclusionShape } from "../../core/text/OcclusionShape";

/**
 * The content of a card side, in reading order. Flow tokens are cut out of the HTML wherever they are, even
 * inside a table or a bold word, so a text token may open an element that a later one closes. To draw them,
 * use `joinFlow`: it returns complete HTML with a numbered slot for each token that is not text.
 */
export type ContentToken = FlowToken | BlockToken;

export type FlowToken =
  | TextContentToken
  | AudioContentToken
  | TtsContentToken
  | ImageContentToken
  | OcclusionContentToken
  | MathContentToken
  | CodeContentToken;

/** The HTML that a token was cut from. All sources of a side, joined, are its HTML again. */
export function sourceOf(token: FlowToken): string {
  return token.kind === "text" ? token.text : token.source;
}

/** Built from flow tokens. Each kind has its own view. */
export type BlockToken =
  | ChoiceGroupContentToken
  | ClozeGroupContentToken
  | TypeAnswerResultContentToken
  | ClozeExtraContentToken
  | QaContentToken;

export interface TextContentToken {
  readonly kind: "text";
  /** HTML, verbatim. */
  readonly text: string;
}

export interface AudioContentToken {
  readonly kind: "audio";
  readonly source: string;
  /** As written in the note, with entities decoded. */
  readonly fileName: string;
  /** On an answer side: whether the question side plays it too. */
  readonly isFromFrontSide: boolean;
}

export interface TtsContentToken {
  readonly kind: "tts";
  readonly source: string;
  readonly text: string;
  /** As written, such as "en_US". */
  readonly lang: string;
  readonly voices: readonly string[];
  readonly speed: number;
  /** Further attributes of the tag, each as "name=value". */
  readonly extraAttributes: readonly string[];
  /** Whether it belongs to the question. On an answer side: whether the question side speaks it too. */
  readonly questionSide: boolean;
}

export interface ImageContentToken {
  readonly kind: "image";
  readonly source: string;
  readonly src: string;
}

export interface OcclusionContentToken {
  readonly kind: "occlusion";
  readonly source: string;
  readonly src: string;
  readonly shapes: readonly OcclusionShape[];
}

export interface MathContentToken {
  readonly kind: "math";
  readonly source: string;
  /** Set if the formula is a picture. */
  readonly imageSrc?: string;
  /** The formula without its delimiters, with entities decoded. */
  readonly latex?: string;
  readonly isInline: boolean;
}

export interface CodeContentToken {
  readonly kind: "code";
  readonly source: string;
  readonly code: string;
  readonly lang?: string;
  readonly isNumbered?: boolean;
  readonly inline: boolean;
}

export interface ChoiceOptionSegment {
  /** The letter as written, which may be full-width. */
  readonly label: string;
  /** Without tags. */
  readonly text: string;
  /** Without the label. */
  readonly contentHtml: string;
  /** `contentHtml`, parsed into tokens. */
  readonly tokens: readonly ContentToken[];
  readonly isSelected: boolean;
  readonly isCorrect: boolean;
}

export interface ChoiceGroupContentToken {
  readonly kind: "choiceGroup";
  readonly options: readonly ChoiceOptionSegment[];
  /** HTML. */
  readonly answer?: string;
  /** Only on an answer side. */
  readonly exp: readonly ContentToken[];
}

export interface ClozeBlank {
  readonly ords: readonly number[];
  readonly ans: string;
  readonly hint: string;
  /** Whether the card asks for this blank. */
  readonly active: boolean;
}

/** A text with cloze blanks. Pictures and sounds in the text are part of it. */
interface ClozeGroupContentToken {
  readonly kind: "clozeGroup";
  readonly html: string;
  /** `html`, parsed into tokens. */
  readonly tokens: readonly ContentToken[];
  readonly blanks: readonly ClozeBlank[];
  readonly style: "capsule";
  /** Whether it has input fields or, on the answer side, comparisons with typed answers. */
  readonly hasTypeAnswer: boolean;
}

interface TypeAnswerResultContentToken {
  readonly kind: "typeAnswerResult";
  /** The comparison HTML of each blank with a typed answer. */
  readonly comparisons: readonly string[];
}

interface ClozeExtraContentToken {
  readonly kind: "clozeExtra";
  readonly html: string;
  readonly tokens: readonly ContentToken[];
}

export interface QaContentToken {
  readonly kind: "qa";
  readonly questionTokens: readonly ContentToken[];
  readonly answerTokens: readonly ContentToken[];
  readonly questionHtml?: string;
  readonly answerHtml?: string;
}
