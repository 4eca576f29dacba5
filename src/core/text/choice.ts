import { decodeEntities, hasMedia, replaceTags } from "./html";
import { removeSoundTags } from "./removeSoundTags";

/** One option of a choice question, such as "B. Paris". */
export interface ChoiceOption {
  /** The letter as written. It may be full-width. */
  readonly label: string;
  /** The content in one line, without tags and sounds. */
  readonly text: string;
  /** The content without the label. */
  readonly contentHtml: string;
  /** The opening tags around the letter that format it, such as `<b>`. */
  readonly look?: string;
}

export interface ChoiceBlock {
  readonly before: string;
  readonly options: readonly ChoiceOption[];
  readonly after: string;
  /** Whether colons follow the labels ("A: …"). Dialogues are also written like this. */
  readonly hasColons: boolean;
}

const letter = "[A-Za-zＡ-Ｚａ-ｚ]";
const tags = "(?:\\s|&nbsp;|<(?!img\\b)[^>]+>)*";
const separator = "(?:[.．]?[)）]|[.．、，:：\\]］])";
const optionLine = new RegExp(`^(${letter})(?:(${separator})|\\s)\\s*(.*)$`, "s");
const labelMarkup = new RegExp(`^${tags}${letter}${tags}${separator}?(?:\\s|&nbsp;)*(?:</[^>]+>\\s*)*`);
const lookTag = /<(?!(?:br|div|li|p|t[dr])\s*\/?>)[a-z][^<>]*>/gi;
/** Editors put all lines except the first into blocks: "A. one<div>B. two</div>". */
export const lineEnd = /<br\s*\/?>|\r?\n|<\/(?:p|div|li|tr|h[1-6])>|(?=<(?:p|div|li|tr|h[1-6]|hr)\b)/gi;

/** A for 0, B for 1 and so on. */
export const optionLetter = (index: number): string => String.fromCharCode(65 + (index % 26));

/** Normalizes a label, so that "ｂ", "b" and "B" are equal. */
export function foldChoiceLabel(label: string): string {
  return label.normalize("NFKC").toUpperCase();
}

/** The visible text of some HTML, in one line. */
function readable(html: string): string {
  return decodeEntities(replaceTags(html, " ")).replace(/\s+/g, " ").trim();
}

interface Line {
  start: number;
  end: number;
  /** Normalized. Only set if the line starts like an option. */
  label?: string;
  /** Whether the line has only a label, such as "D.". Some templates have a line for each of four options. */
  isEmptyOption: boolean;
  hasSeparator: boolean;
  /** Whether a colon follows the label, as in "A: How are you?" */
  hasColon: boolean;
  isRule: boolean;
  isBlank: boolean;
}

function readLine(html: string, start: number, end: number): Line {
  const line = html.slice(start, end);
  const text = readable(line);
  const [, label, sign, content] = optionLine.exec(text) ?? [];
  const isFilled = content !== "" || hasMedia(line);
  return {
    start,
    end,
    label: label && (isFilled || sign) ? foldChoiceLabel(label) : undefined,
    isEmptyOption: !isFilled,
    hasSeparator: sign !== undefined,
    hasColon: /[:：]/.test(sign ?? ""),
    isRule: /^\s*<hr\b/i.test(line),
    isBlank: text === "" && !hasMedia(line),
  };
}

function splitLines(html: string): Line[] {
  const lines: Line[] = [];
  let start = 0;
  for (const { index, 0: end } of html.matchAll(lineEnd)) {
    lines.push(readLine(html, start, index));
    start = index + end.length;
  }
  return [...lines, readLine(html, start, html.length)];
}

/**
 * The positions of the lines labelled A, B, C and so on. The run starts at the last A before a B, and has at
 * least two options with content. It is empty if another "A:" follows, as in a dialogue.
 */
function labelRun(lines: readonly Line[], isCandidate: (line: Line) => boolean): number[] {
  let run: number[] = [];
  for (const [position, line] of lines.entries()) {
    if (line.isRule && run.length > 1) break;
    if (!line.label || !isCandidate(line)) continue;
    if (line.label === optionLetter(run.length)) run.push(position);
    else if (line.label === "A" && !line.isEmptyOption) {
      if (run.length > 1 && line.hasColon) return [];
      if (run.length > 1) break;
      run = [position];
    }
  }
  return run.filter((position) => !lines[position]!.isEmptyOption).length > 1 ? run : [];
}

/** Prefers lines with a sign after the letter ("A. one") to those with only a space ("A one"). */
function optionLines(lines: readonly Line[]): number[] {
  const punctuated = labelRun(lines, (line) => line.hasSeparator);
  return punctuated.length ? punctuated : labelRun(lines, () => true);
}

function readOption(html: string, lines: readonly Line[]): ChoiceOption {
  const end = lines.findLast((line) => !line.isBlank)?.end ?? lines[0]!.end;
  const whole = html.slice(lines[0]!.start, end);
  const contentHtml = whole.replace(labelMarkup, "").trim();
  return {
    label: readable(whole).slice(0, 1),
    text: readable(removeSoundTags(contentHtml)),
    contentHtml,
    look: labelMarkup.exec(whole)?.[0].match(lookTag)?.join(""),
  };
}

function findInLines(html: string): ChoiceBlock | undefined {
  const lines = splitLines(html);
  const run = optionLines(lines);
  if (!run.length) return undefined;
  // Lines between two options belong to the first of them. The last option has a single line.
  const ends = [...run.slice(1), run.at(-1)! + 1];
  return {
    before: html.slice(0, lines[run[0]!]!.start),
    options: run.flatMap((position, index) =>
      lines[position]!.isEmptyOption ? [] : readOption(html, lines.slice(position, ends[index])),
    ),
    after: html.slice(lines[run.at(-1)!]!.end),
    hasColons: run.every((position) => lines[position]!.hasColon),
  };
}

/** The position of the `</div>` for the element whose content starts at `contentStart`. */
function endOfDiv(html: string, contentStart: number): number {
  const tag = /<(\/?)div\b[^<>]*>/gi;
  tag.lastIndex = contentStart;
  let depth = 1;
  for (let match = tag.exec(html); match; match = tag.exec(html)) {
    depth += match[1] ? -1 : 1;
    if (depth === 0) return match.index;
  }
  return html.length;
}

/** Finds the options of a choice question: at least two lines labelled A, B and so on. */
export function findChoiceOptions(html: string): ChoiceBlock | undefined {
  if (!/[BbＢｂ]/.test(html)) return undefined;
  const opening = /<div\s+class=["']choice-options["'][^>]*>/i.exec(html);
  if (opening) {
    const start = opening.index + opening[0].length;
    const end = endOfDiv(html, start);
    const inside = findInLines(html.slice(start, end));
    if (inside) {
      const rest = html.slice(end).replace(/^<\/div>/i, "");
      return { ...inside, before: html.slice(0, opening.index) + inside.before, after: inside.after + rest };
    }
  }
  return findInLines(html);
}

export interface OptionPlaces {
  /** The position of each option's text in the field. */
  readonly places: readonly { readonly start: number; readonly end: number }[];
  readonly hasLabels: boolean;
}

/** Finds the options in a field that has nothing else. Without labels, each line that is not empty is one. */
export function findOptionPlaces(html: string): OptionPlaces {
  const lines = splitLines(html);
  const shown = [...lines.keys()].filter((position) => !lines[position]!.isBlank);
  const isList = shown.every((position, index) => {
    const { hasSeparator, label } = lines[position]!;
    return hasSeparator && label === optionLetter(index);
  });
  const labelled = isList ? shown : optionLines(lines);
  const hasLabels = labelled.length > 0;
  const options = hasLabels ? labelled : shown;
  return {
    hasLabels,
    places: options.map((position, index) => {
      // As in `findInLines`, the lines between two labels belong to the first of them.
      const next = (hasLabels && options[index + 1]) || position + 1;
      const { start } = lines[position]!;
      const { end } = lines.slice(position, next).findLast((line) => !line.isBlank)!;
      const label = hasLabels ? labelMarkup.exec(html.slice(start, end))?.[0] : undefined;
      return { start: start + (label?.length ?? 0), end };
    }),
  };
}

const answerName = /answer|答案|correct|\bkey\b|^ans$|^daan$/i;
/**
 * Names that contain "answer" for something else: "Answer 2" and "答案B" are options, "答案解析" is an explanation.
 */
const besideAnswer = /(?:answer|答案)[\s_-]*(?:[a-h]|\d+)$|wrong|incorrect|错误|解析|explanation|feedback/i;

/** Whether a field of this name contains the correct answer of a choice question. */
export function isChoiceAnswerField(name: string): boolean {
  return answerName.test(name.trim()) && !besideAnswer.test(name.trim());
}
