import { correctChoiceLabels, foldChoiceLabel } from "../../core/text/choice";

/** One option of a choice card in the editor. */
export interface ChoiceOption {
  readonly label: string;
  /** HTML without tags, except pictures. */
  readonly text: string;
}

export const emptyOptions: readonly ChoiceOption[] = ["A", "B", "C", "D"].map((label) => ({
  label,
  text: "",
}));

export function optionLabel(index: number): string {
  return String.fromCharCode(65 + (index % 26));
}

const lineEnd = /<br\s*\/?>|\n|<\/(?:p|div|li|tr|h[1-6])>/i;

function linesOf(html: string): string[] {
  return html
    .split(lineEnd)
    .map((line) =>
      line
        .replace(/<(?!img\b)[^>]*>/gi, " ")
        .replace(/\s+/g, " ")
        .trim(),
    )
    .filter(Boolean);
}

const withSign = /^([A-Za-zＡ-Ｚａ-ｚ])[.、，:：。)）\]］]\s*(.+)$/;
const withBlank = /^([A-Za-zＡ-Ｚａ-ｚ]) (.+)$/;

/** A line without a label gets the next one. */
export function parseChoiceOptions(html: string): ChoiceOption[] {
  const lines = linesOf(html);
  // "A cat" is only an option A where a "B …" follows.
  const areSpaced =
    lines.length > 1 &&
    lines.every((line, index) => foldChoiceLabel(withBlank.exec(line)?.[1] ?? "") === optionLabel(index));
  return lines.map((line, index) => {
    const [, label, text] = (areSpaced ? withBlank : withSign).exec(line) ?? [];
    return label && text
      ? { label: foldChoiceLabel(label), text }
      : { label: optionLabel(index), text: line };
  });
}

/** The right letters, "A,C", out of whatever the answer field says. */
export function readChoiceAnswer(options: readonly ChoiceOption[], html: string): string {
  const found = correctChoiceLabels(
    options.map((option) => ({ ...option, contentHtml: option.text })),
    html,
  );
  return found.length > 0 ? found.toSorted().join(",") : normalizeChoiceAnswerLetters(html);
}

export function normalizeChoiceAnswerLetters(text: string): string {
  const letters = text.match(/[A-Za-zＡ-Ｚａ-ｚ]/g) ?? [];
  return [...new Set(letters.map(foldChoiceLabel))].sort().join(",");
}

/** Two lines that begin with a letter and a sign, and nothing but letters for an answer: "a dog" is no option. */
export function looksLikeChoice(options = "", answer = ""): boolean {
  const labelled = linesOf(options).filter((line) => /^[A-D][.、，:：。)）\]］]/i.test(line));
  return labelled.length >= 2 && /^[A-D](?:[\s,，、]*[A-D])*$/i.test(linesOf(answer).join(" "));
}
