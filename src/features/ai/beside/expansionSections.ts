import { escapeHtml } from "../../../core/text/html";
import { AnkiTokenStreamParser } from "../../anki/domain/render/AnkiTokenStreamParser";
import type { ChoiceOptionSegment } from "../../anki/domain/render/contentTokens";

/** A piece of an answer: text, or a question with its options. */
export interface ExpansionSection {
  readonly text: string;
  readonly options?: readonly ChoiceOptionSegment[];
  /** What gives the answer away: why it is right. */
  readonly explanation?: string;
}

const optionLine = /^\s*(?:[-*+]\s*)?\*{0,2}([A-Za-z])\*{0,2}\s*[.、)）：:]\s*(.+?)\s*\*{0,2}$/;

/** Models set letters in bold together with their point, or in brackets, or give each option a paragraph. */
const withPlainOptions = (text: string) =>
  text
    .replace(
      /^(\s*(?:[-*+]\s+)?)(?:\*\*([A-H])[.．、)）：:]\*\*|[(（]([A-H])[)）]|([A-H])．)/gm,
      "$1$2$3$4. ",
    )
    .replace(/^((?:[-*+]\s+)?[A-G][.、)）：:].*)\n\s*\n(?=(?:[-*+]\s+)?[B-H][.、)）：:])/gm, "$1\n");

/** Letters that stand alone, or several capitals in a row: those of a word are no answer. */
const answerLine =
  /(?:正确答案|参考答案|答案|[Aa]nswers?(?:\s+(?:is|are|key))?)[\s*:：为是】]*((?:[A-Z]+|[a-z])(?:\s*[,，、和或与]\s*(?:[A-Z]+|[a-z]))*)(?![A-Za-z])/;

/** What may stand around the letters without saying more. */
const filler = /[\s*_:：。．.，,]/g;

/** Takes the practice questions out of an answer, so that they can be answered. */
export function parseExpansionSections(text: string): ExpansionSection[] {
  const lines = withPlainOptions(text).split("\n");
  const sections: ExpansionSection[] = [];
  let pending: string[] = [];
  const addText = (said: readonly string[]) => {
    const joined = said.join("\n");
    if (joined.trim()) sections.push({ text: joined });
  };
  for (let at = 0; at < lines.length; ) {
    const options = readOptions(lines.slice(at));
    if (options.length < 2) {
      pending.push(lines[at]!);
      at += 1;
      continue;
    }
    at += options.length;
    const answer = readAnswer(lines.slice(at), options);
    const stemStart = pending.findLastIndex((line) => !line.trim()) + 1;
    addText(pending.slice(0, stemStart));
    at += answer?.length ?? 0;
    const reason = answer ? readReason(lines.slice(at)) : [];
    at += reason.length;
    const explanation = [answer?.saysMore ? answer.line : "", ...reason].join("\n").trim();
    sections.push({
      text: pending.slice(stemStart).join("\n"),
      options: options.map((option) => toSegment(option, answer?.letters ?? [])),
      explanation: explanation || undefined,
    });
    pending = [];
  }
  addText(pending);
  return sections;
}

interface OptionLine {
  readonly letter: string;
  readonly text: string;
}

/** Up to the first line that is none, or whose letter was there before. */
function readOptions(lines: readonly string[]): OptionLine[] {
  const options: OptionLine[] = [];
  for (const line of lines) {
    const [, letter, text] = optionLine.exec(line) ?? [];
    if (!letter || !text || letter.toUpperCase() !== String.fromCharCode(65 + options.length)) break;
    options.push({ letter: letter.toUpperCase(), text });
  }
  return options;
}

/** The first line that says something, if it names options of this question. */
function readAnswer(lines: readonly string[], options: readonly OptionLine[]) {
  const index = lines.findIndex((line) => line.trim());
  const line = lines[index];
  const [whole, named = ""] = (line && answerLine.exec(line)) || [];
  if (line === undefined || whole === undefined) return undefined;
  const letters = [...named.toUpperCase().replace(/[^A-Z]/g, "")];
  if (!letters.every((letter) => options.some((option) => option.letter === letter))) return undefined;
  return { line, letters, length: index + 1, saysMore: line.replace(whole, "").replace(filler, "") !== "" };
}

/** The paragraph after an answer, unless something new begins with it: a heading, or the next question. */
function readReason(lines: readonly string[]): readonly string[] {
  const start = lines.findIndex((line) => line.trim());
  if (start < 0 || lines[start]!.startsWith("#")) return [];
  const blank = lines.findIndex((line, index) => index > start && !line.trim());
  const end = blank < 0 ? lines.length : blank;
  const next = lines.slice(end).find((line) => line.trim()) ?? "";
  return [...lines.slice(start, end), next].some((line) => optionLine.test(line)) ? [] : lines.slice(0, end);
}

function toSegment({ letter, text }: OptionLine, letters: readonly string[]): ChoiceOptionSegment {
  // In a card, brackets may stand for a sound from the web; here they are only brackets.
  const contentHtml = optionTextToHtml(text).replaceAll("[", "&#91;");
  return {
    label: letter,
    text: text.replaceAll("*", ""),
    contentHtml,
    tokens: AnkiTokenStreamParser.parse(contentHtml),
    isSelected: false,
    isCorrect: letters.includes(letter),
  };
}

/** A stranger's text: only bold and italic words come through. */
export const optionTextToHtml = (text: string): string =>
  escapeHtml(text)
    .replace(/\*\*(.+?)\*\*/g, "<b>$1</b>")
    .replace(/(?<!\*)\*([^*]+?)\*(?!\*)/g, "<i>$1</i>");
