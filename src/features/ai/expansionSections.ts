import { optionLetter } from "../../core/text/choice";
import { decodeEntities, escapeHtml, replaceTags } from "../../core/text/html";
import { AnkiTokenStreamParser } from "../render/AnkiTokenStreamParser";
import type { ChoiceOptionSegment } from "../render/contentTokens";

/** A part of an AI's answer: text, or a question with its options. */
export interface ExpansionSection {
  readonly text: string;
  readonly options?: readonly ChoiceOptionSegment[];
  /** Why the correct options are correct. Hidden until the learner has answered. */
  readonly explanation?: string;
}

/** Splits an AI's answer into text and practice questions, which the learner can answer. */
export function parseExpansionSections(text: string): ExpansionSection[] {
  const lines = withoutWrapping(text).split("\n");
  const lists = findQuizLists(lines);
  const answers = readAnswers(lines, lists);
  const sections: ExpansionSection[] = [];
  let nextLine = 0;
  const addText = (end: number) => {
    const text = lines.slice(nextLine, end).join("\n");
    if (text.trim()) sections.push({ text });
  };
  for (const [index, { start, end, options, hasColons }] of lists.entries()) {
    const answer = answers[index];
    const stem = stemStart(lines, { from: Math.max(lists[index - 1]?.end ?? 0, nextLine), options: start });
    // Dialogues and mnemonics look like options, too.
    if (!answer?.letters.length && (hasColons || !questionMark.test(lines.slice(stem, start).join(" "))))
      continue;
    addText(stem);
    sections.push({
      text: lines.slice(stem, start).join("\n"),
      options: options.map((option) => toSegment(option, answer?.letters ?? [])),
      explanation: answer?.reason.trim() || undefined,
    });
    nextLine = end + (answer?.length ?? 0);
  }
  addText(lines.length);
  return sections;
}

/** Finds the option lists of questions. Lists with colons may be dialogues: they only count without others. */
function findQuizLists(lines: readonly string[]): readonly OptionList[] {
  const lists = findOptionLists(lines).filter(({ start }) => !isReason(lines, start));
  const withoutColons = lists.filter(({ hasColons }) => !hasColons);
  return withoutColons.length > 0 ? withoutColons : lists;
}

/** Reads the answer to each question: from below its options, or from an answer key at the end. */
function readAnswers(
  lines: readonly string[],
  lists: readonly OptionList[],
): readonly (Answer | undefined)[] {
  const ownAnswers = lists.map(({ end, options }, index) => {
    const next = lists[index + 1];
    const nextStem = next ? stemStart(lines, { from: end, options: next.start }) : lines.length;
    return readAnswer(lines.slice(end, nextStem), options);
  });
  const key = ownAnswers.slice(0, -1).some(Boolean) ? [] : readAnswerKey(lines, lists);
  const isKeyWhole = key.length > 0 && key.every(({ letters }) => letters.length > 0);
  return isKeyWhole || !ownAnswers.some(Boolean) ? key : ownAnswers;
}

/** Removes a code fence around the whole answer, and `<details>` tags: the options hide the explanation. */
const withoutWrapping = (text: string) =>
  text
    .replace(/^\s*```(?:markdown|md)\s*\n([\s\S]*?)(?:\n```\s*)?$/, "$1")
    .replace(/(```)[\s\S]*?```|<\/?(?:details|summary)\b[^<>]{0,40}>/gi, (found, fence) =>
      fence ? found : "",
    );

/** Matches text that asks something: a question mark, a gap or the like. */
const questionMark = /[?？]|__|[(（]\s*[)）]|下列|哪/;

interface OptionLine {
  readonly letter: string;
  readonly text: string;
}

interface OptionList {
  /** Line numbers. `end` is the line after the last one. */
  readonly start: number;
  readonly end: number;
  readonly options: readonly OptionLine[];
  /** "A: …", which may also be a dialogue. */
  readonly hasColons: boolean;
}

/** "A. …", "**B)** …", "- C、…" or "（D）…" */
const optionLine =
  /^[\s>]*(?:[-*+]\s+)?\*{0,2}(?:[(（[【]([A-Za-z])[)）\]】]|([A-Za-z])\*{0,2}\s*([.．、)）:：]))\*{0,2}\s*(\S.*)$/;
const besideAnother = /\s+(?=\*{0,2}[(（]?[B-H]\*{0,2}[.．、)）:：])/;

type ReadOption = OptionLine & { readonly hasColon: boolean };

function readOption(line: string, index: number): ReadOption | undefined {
  const [, bracketed, plain, sign = "", text = ""] = optionLine.exec(line) ?? [];
  const letter = (bracketed ?? plain)?.toUpperCase();
  if (letter !== optionLetter(index)) return undefined;
  // Removes the `**` that is left over if the whole line was bold.
  const isHalfBold = text.split("**").length % 2 === 0;
  const end = text.lastIndexOf("**");
  const whole = isHalfBold ? text.slice(0, end) + text.slice(end + 2) : text;
  return { letter, text: whole.trim(), hasColon: /[:：]/.test(sign) };
}

/** Returns the options in a line: one, or several side by side. */
function readOptions(line: string, index: number, maySplit = true): ReadOption[] {
  const parts = maySplit ? line.split(besideAnother) : [line];
  const options = parts.map((part, place) => readOption(part, index + place));
  const found = options.every(Boolean) ? options : [readOption(line, index)];
  return found.flatMap((option) => option ?? []);
}

/** Finds lists of A, B, C and so on, also with blank lines between them or several in a line. Skips code. */
function findOptionLists(lines: readonly string[]): OptionList[] {
  const lists: OptionList[] = [];
  let fence = "";
  for (let start = 0; start < lines.length; start += 1) {
    const [mark = ""] = /^\s*(?:```|~~~)/.exec(lines[start]!) ?? [];
    if (mark) fence = fence ? "" : mark;
    const list = fence ? undefined : readOptionList(lines, start);
    if (!list) continue;
    lists.push(list);
    start = list.end - 1;
  }
  return lists;
}

/** Returns `undefined` if fewer than two options start here. */
function readOptionList(lines: readonly string[], start: number): OptionList | undefined {
  if (!readOption(lines[start]!, 0)) return undefined;
  let next = start + 1;
  while (next < lines.length && !lines[next]!.trim()) next += 1;
  const [, beside] = readOptions(lines[start]!, 0);
  const below = readOption(lines[next] ?? "", 1);
  // If B has its own line, "A. John B. Goodenough" is a single option. But the line may also repeat the B of
  // options that are beside each other, because it is correct.
  const areBesideEachOther = !below || (beside !== undefined && below.text.startsWith(beside.text));
  const options = readOptions(lines[start]!, 0, areBesideEachOther);
  let end = start + 1;
  for (let at = next; at < lines.length; at += 1) {
    const line = lines[at]!;
    if (!line.trim()) continue;
    const more = readOptions(line, options.length, areBesideEachOther);
    if (more.length === 0) break;
    options.push(...more);
    end = at + 1;
  }
  if (options.length < 2) return undefined;
  return { start, end, options, hasColons: options.every(({ hasColon }) => hasColon) };
}

/** Returns the first line of the paragraph above the options. */
function stemStart(lines: readonly string[], { from, options }: { from: number; options: number }): number {
  let start = options;
  while (start > from && !lines[start - 1]!.trim()) start -= 1;
  while (start > from && lines[start - 1]!.trim()) start -= 1;
  return start;
}

interface Answer {
  readonly letters: readonly string[];
  readonly reason: string;
  /** The number of lines, counted from the end of the options. */
  readonly length: number;
}

/** Single letters, or several capitals in a row. Letters within a word are no answer. */
const letters = String.raw`(?:[A-Z]+|[a-z](?!\s+[a-z]))`;
const answerWords = "正确答案|参考答案|答案|正确选项|故选|[Aa]nswers?|ANSWERS?|[Cc]orrect (?:option|choice)";
const answerLine = new RegExp(
  String.raw`(?:${answerWords})(?:\s+(?:is|are|key))?[\s*:：为是】\]—–-]{0,9}(?:选项?|[Oo]ptions?\s)?[*(（「"“]{0,4}(${letters}(?:\s*(?:[,，、和或与&]|and\s)\s*${letters})*)(?![A-Za-z])`,
);
const startsAnswer = new RegExp(String.raw`^[^\p{L}]*(?:${answerWords})`, "u");
const answerTitle = /(?:答案|[Aa]nswers?)[\s*:：】)）]{0,9}$/;

/** Characters around the letters that add no explanation. */
const filler = /[\s*_:：。．.，,)）」"”【】#>]|\p{Extended_Pictographic}|\uFE0F/gu;
const startsSomethingNew =
  /^\s*(?:#(?!.*(?:答案|解析|[Aa]nswer|[Ee]xplanation))|[-*_]{3,}\s*$|\**(?:第.{1,3}题|题目|Question\b))/;
/** An answer further below belongs to something else, unless the explanation comes first. */
const maxLinesToAnswer = 4;
const startsReason = new RegExp(
  [
    String.raw`^[\s#>*【]*(?:(?:选项|逐项|答案|详细)?(?:解析|解释|分析|理由|思路)|[Ee]xplanations?|[Rr]easoning|(?:[Hh]ere.s )?[Ww]hy)[\s*]*(?:[:：】]|$)`,
    String.raw`^[\s#>*]*[Ww]hy (?:not |are )?the other`,
    String.raw`\b[Ee]ach option[\s*]*[:：]`,
  ].join("|"),
);

/** Whether a list explains each option of the question above. It looks like options, too. */
const isReason = (lines: readonly string[], start: number): boolean =>
  startsReason.test(lines.slice(0, start).findLast((line) => line.trim()) ?? "");

interface TextLine {
  readonly line: string;
  readonly at: number;
}

/** Reads letters after a word such as "Answer:", also from the next line. They must be options. */
function readLetters({ line, at }: TextLine, next: TextLine | undefined, options: readonly OptionLine[]) {
  const below = answerTitle.test(line) && next && !answerLine.test(next.line) ? next : undefined;
  const whole = below ? `${line.trim()} ${below.line.trim()}` : line;
  const [found, letterList = ""] = answerLine.exec(whole) ?? [];
  const letters = [
    ...letterList
      .replaceAll("and", "")
      .toUpperCase()
      .replace(/[^A-Z]/g, ""),
  ];
  if (!found || !letters.every((letter) => options.some((option) => option.letter === letter)))
    return undefined;
  const hasReason = whole.replace(found, "").replace(filler, "") !== "";
  return { letters, at, end: (below?.at ?? at) + 1, reason: hasReason ? whole.trim() : "" };
}

/** Reads the answer after the options, with its explanation up to the next topic. */
function readAnswer(lines: readonly string[], options: readonly OptionLine[]): Answer | undefined {
  const textLines = lines.flatMap((line, at) => (line.trim() ? [{ line, at }] : []));
  const isReasonFirst = startsReason.test(textLines[0]?.line ?? "");
  const answers = textLines
    .slice(0, isReasonFirst ? textLines.length : maxLinesToAnswer)
    .flatMap((textLine, index) => readLetters(textLine, textLines[index + 1], options) ?? []);
  // An explanation may mention a wrong option first.
  const answer =
    answers.find(({ at }) => startsAnswer.test(lines[at]!)) ?? answers.at(isReasonFirst ? -1 : 0);
  if (!answer && !isReasonFirst) return undefined;
  const nextTopic = lines.findIndex(
    (line, at) => at >= (answer?.end ?? textLines[0]!.at + 1) && startsSomethingNew.test(line),
  );
  const length = nextTopic < 0 ? lines.length : nextTopic;
  // The answer may not be written yet, but the explanation would already give it away.
  if (!answer) return { letters: [], reason: lines.slice(0, length).join("\n"), length };
  const before = isReasonFirst ? lines.slice(0, answer.at) : [];
  return {
    letters: answer.letters,
    reason: [...before, answer.reason, ...lines.slice(answer.end, length)].join("\n"),
    length,
  };
}

/** "1. B", "1-B", "第一题选B", "Question 1: B, D" or "1. 答案：B" */
const numberedAnswer =
  /(?:(?<!\d)\d{1,2}|[一二三四五六七八九十]题)(?:[^\p{L}\d\n]|题|应?选|答案|[Aa]nswer){1,12}?([A-H]+(?:(?:\s?[,，、&]\s?|\s?和\s?|\sand\s)[A-H]+)*)(?![A-Za-z])/gu;
/** A line with nothing but letters and question numbers. */
const bareAnswers =
  /^[ *#]*(?:正确|参考)?(?:答案|[Aa]nswers?)(?:[^\p{L}]|[A-H](?![a-z])|[Qq]uestion|and|和|第|题)*$/mu;

/** Reads an answer key at the end of several questions: "1. B 2. C", or "B, C". */
function readAnswerKey(lines: readonly string[], lists: readonly OptionList[]): Answer[] {
  const rest = lines.slice(lists.at(-1)?.end);
  const title = rest.findIndex((line) => /答案|[Aa]nswer/.test(line));
  if (lists.length < 2 || title < 0) return [];
  const text = rest.slice(title).join("\n");
  const numbered = [...text.matchAll(numberedAnswer)].map(([, letterList]) => letterList!);
  const bare = bareAnswers.exec(text)?.[0] ?? "";
  const inOrder = [bare.match(/[A-H]+(?![a-z])/g), bare.match(/[A-H](?![a-z])/g)].find(
    (found) => found?.length === lists.length,
  );
  const answers = numbered.length === lists.length ? numbered : (inOrder ?? numbered);
  // There may be fewer while the text is still being written.
  if (answers.length === 0 || answers.length > lists.length) return [];
  return lists.map((_, index) => {
    const isLast = index === lists.length - 1;
    const letters = answers[index]?.match(/[A-H]/g) ?? [];
    return { letters, reason: isLast ? text : "", length: isLast ? rest.length : 0 };
  });
}

function toSegment({ letter, text }: OptionLine, right: readonly string[]): ChoiceOptionSegment {
  // On cards, `[sound:…]` loads a file from the web. Here, it must stay text.
  const contentHtml = optionTextToHtml(text).replaceAll("[", "&#91;");
  return {
    label: letter,
    text: decodeEntities(replaceTags(contentHtml, "")),
    contentHtml,
    tokens: AnkiTokenStreamParser.parse(contentHtml),
    isSelected: false,
    isCorrect: right.includes(letter),
  };
}

/** Escapes untrusted text, and formats only code, bold and italic words. */
export const optionTextToHtml = (text: string): string =>
  escapeHtml(text)
    .split(/`([^`]+)`/)
    .map((piece, index) =>
      index % 2
        ? `<code>${piece}</code>`
        : piece.replace(/\*\*(.+?)\*\*/g, "<b>$1</b>").replace(/(?<!\*)\*([^*]+?)\*(?!\*)/g, "<i>$1</i>"),
    )
    .join("");
