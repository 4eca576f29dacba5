import type { OcclusionShape } from "../../core/text/OcclusionShape";

/**
 * What a card side consists of, in reading order.
 *
 * Flow tokens are cut out of the side's HTML wherever they stand, also in the middle of a table or a bold
 * word, so a text token may open an element that only a later one closes. Each keeps the markup it was cut
 * from. To draw them, join neighbours with `joinFlow`: it gives HTML with a numbered slot for everything
 * that is not text, so tables, lists and formatting stay whole.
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

/** The HTML that a token was cut from: joined, those of a side are the side again. */
export function sourceOf(token: FlowToken): string {
  return token.kind === "text" ? token.text : token.source;
}

/** Built out of flow tokens, and drawn by a view of its own. */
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
  /** As the note names it, entities decoded; to be looked up in the media store by name. */
  readonly fileName: string;
  /** On an answer side: the question side plays it too. */
  readonly isFromFrontSide: boolean;
}

export interface TtsContentToken {
  readonly kind: "tts";
  readonly source: string;
  readonly text: string;
  /** As written, "en_US" for example. */
  readonly lang: string;
  readonly voices: readonly string[];
  readonly speed: number;
  /** Further attributes of the tag, each as "name=value". */
  readonly extraAttributes: readonly string[];
  /** It belongs to the question; on an answer side: the question side speaks it too. */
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
  /** Set when the formula comes as a picture. */
  readonly imageSrc?: string;
  /** The formula alone, entities decoded, without its delimiters. */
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
  /** The letter as written, full-width ones too. */
  readonly label: string;
  /** Without tags. */
  readonly text: string;
  /** Without the label. */
  readonly contentHtml: string;
  /** `contentHtml`, cut into tokens. */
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
  /** It belongs to the card's own cloze number. */
  readonly active: boolean;
}

/** A text with blanks; pictures and sounds among the text are part of it. */
interface ClozeGroupContentToken {
  readonly kind: "clozeGroup";
  readonly html: string;
  /** `html`, cut into tokens. */
  readonly tokens: readonly ContentToken[];
  readonly blanks: readonly ClozeBlank[];
  readonly style: "capsule";
  /** It holds a place to type in, or what became of it. */
  readonly hasTypeAnswer: boolean;
}

interface TypeAnswerResultContentToken {
  readonly kind: "typeAnswerResult";
  /** The comparison markup of each blank that was typed into. */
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
