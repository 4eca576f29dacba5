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

/** An option may still be empty. */
const withSign = /^([A-Za-zＡ-Ｚａ-ｚ])[.、，:：。)）\]］]\s*(.*)$/;
const withBlank = /^([A-Za-zＡ-Ｚａ-ｚ]) (.+)$/;

/** A line without a label gets the next one. */
export function parseChoiceOptions(html: string): ChoiceOption[] {
  const lines = linesOf(html);
  // "A cat" is only an option A where a "B …" follows.
  const areSpaced =
    lines.length > 1 &&
    lines.every((line, index) => foldChoiceLabel(withBlank.exec(line)?.[1] ?? "") === optionLabel(index));
  return lines.map((line, index) => {
    const [, label, text = ""] = (areSpaced ? withBlank : withSign).exec(line) ?? [];
    return label ? { label: foldChoiceLabel(label), text } : { label: optionLabel(index), text: line };
  });
}

/**
 * The right letters, "A,C", out of whatever the answer field says. None where it names no option: then the learner is
 * asked for them when the note is saved.
 */
export function readChoiceAnswer(options: readonly ChoiceOption[], html: string): string {
  const found = correctChoiceLabels(
    options.map((option) => ({ ...option, contentHtml: option.text })),
    html,
  );
  const letters =
    found.length > 0
      ? found
      : (
          linesOf(html)
            .join()
            .match(/[A-Za-zＡ-Ｚａ-ｚ]/g) ?? []
        ).map(foldChoiceLabel);
  const labels = new Set(options.map((option) => option.label));
  return letters.every((letter) => labels.has(letter)) ? [...new Set(letters)].sort().join(",") : "";
}

/** Two lines that begin with a letter and a sign, and nothing but letters for an answer: "a dog" is no option. */
export function looksLikeChoice(options = "", answer = ""): boolean {
  const labelled = linesOf(options).filter((line) => /^[A-D][.、，:：。)）\]］]/i.test(line));
  return labelled.length >= 2 && /^[A-D](?:[\s,，、]*[A-D])*$/i.test(linesOf(answer).join(" "));
}
