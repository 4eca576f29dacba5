import type { AnkiNotetype } from "../../src/core/db/notetypes/AnkiNotetype";
import { noteLayout } from "../../src/core/db/notetypes/noteLayout";
import { acceptedAnswers } from "../../src/core/text/acceptedAnswers";
import { findChoiceOptions, foldChoiceLabel } from "../../src/core/text/choice";
import { clozeNumbersOf, replaceClozeMarkers, revealClozes } from "../../src/core/text/cloze";
import { correctChoiceLabels } from "../../src/core/text/correctChoiceLabels";
import { decodeEntities, hasMedia, replaceTags, withoutScripts } from "../../src/core/text/html";
import { languageOfText } from "../../src/core/text/languageOfText";
import { removeSoundTags } from "../../src/core/text/removeSoundTags";
import { findTemplateTags } from "../../src/core/text/templateTags";
import { truncateText } from "../../src/core/text/truncateText";

/** A quiz question for matches, made from a note. */
export interface DeckQuestion {
  /** The card: the `guid` of its note, which is the same on every phone, and the `ord` of its template. */
  readonly guid: string;
  readonly ord: number;
  readonly stem: string;
  readonly options: readonly string[];
  /** Positions in `options`. */
  readonly correct: readonly number[];
  readonly explanation: string;
}

interface NoteOfPackage {
  readonly guid: string;
  readonly notetype: AnkiNotetype;
  readonly fields: readonly string[];
}

/** A question whose wrong options come from other notes. */
interface OpenQuestion extends Omit<DeckQuestion, "options" | "correct"> {
  readonly answer: string;
}

/** In characters. A question has to fit into a message between processes, of at most 8,000 bytes. */
const maxLength = { stem: 280, option: 100, explanation: 300 };
/** The longest answer that fits on one line of a phone. Chinese characters count twice. */
const lineWidth = 44;
const widthOf = (text: string) => text.length + (text.match(/[\u2e80-\uffef]/g)?.length ?? 0);
const maxOptions = 6;
const wrongOptions = 3;
/** Wrong options are drawn from this many similar answers, so that questions differ in theirs. */
const similarAnswers = 12;

const hasFormula = (text: string) => /\\[([]|\[\/?(?:latex|\$)|\$\$/.test(text);

/** The text of a field, with line breaks. `undefined` if it has media or formulas, which would be missing. */
function textOf(html: string): string | undefined {
  if (hasMedia(html) || hasFormula(html)) return undefined;
  const withLineBreaks = withoutScripts(removeSoundTags(html)).replace(
    /<(?:br|\/?(?:div|p|li|tr|h\d|hr))\b/gi,
    "\n$&",
  );
  return decodeEntities(replaceTags(withLineBreaks, ""))
    .split("\n")
    .map((line) => line.replace(/\s+/g, " ").trim())
    .filter(Boolean)
    .join("\n");
}

/** Explanations are shown without their media. */
const explanationOf = (html = "") =>
  truncateText(
    textOf(html.replace(/<(?:img|audio|video|svg|object)\b[^<>]*>/gi, "")) ?? "",
    maxLength.explanation,
  );

const fits = (text: string | undefined, length: number): text is string =>
  text !== undefined && text !== "" && text.length <= length;

function makeChoiceQuestion({ guid, notetype, fields }: NoteOfPackage): DeckQuestion | undefined {
  const { positions } = noteLayout(notetype);
  const field = (role: keyof typeof positions) => fields[positions[role] ?? -1] ?? "";
  const options = findChoiceOptions(field("options"))?.options ?? [];
  const stem = textOf(field("question"));
  const texts = options.map(({ contentHtml }) => textOf(contentHtml));
  const correctLabels = correctChoiceLabels(options, field("answer"));
  const correct = options.flatMap(({ label }, index) =>
    correctLabels.includes(foldChoiceLabel(label)) ? [index] : [],
  );
  const isUsable = options.length > 1 && options.length <= maxOptions && correct.length > 0;
  if (!isUsable || !fits(stem, maxLength.stem)) return undefined;
  if (!texts.every((text) => fits(text, maxLength.option))) return undefined;
  return { guid, ord: 0, stem, options: texts, correct, explanation: explanationOf(field("explanation")) };
}

/** Makes one question per blank, with the other blanks filled in. */
function makeClozeQuestions({ guid, notetype, fields }: NoteOfPackage): OpenQuestion[] {
  const { question = 0, back = -1 } = noteLayout(notetype).positions;
  const text = fields[question] ?? "";
  // Each blank takes time for the whole text, and an untrusted text may have thousands of them.
  if (!fits(textOf(revealClozes(text)), 2 * maxLength.stem)) return [];
  return clozeNumbersOf(text).flatMap((number) => {
    const answers = new Set<string | undefined>();
    const withBlank = replaceClozeMarkers(text, ({ numbers, content, hint }) => {
      if (!numbers.includes(number)) return revealClozes(content);
      answers.add(textOf(revealClozes(content)));
      if (!hint) return "＿＿";
      return hasJoinedWords(hint) ? `＿＿（${hint}）` : `＿＿ (${hint})`;
    });
    const [answer] = answers;
    const stem = textOf(withBlank);
    if (answers.size !== 1 || !isAnswer(answer) || !fits(stem, maxLength.stem)) return [];
    return [{ guid, ord: number - 1, stem, answer, explanation: explanationOf(fields[back]) }];
  });
}

const isAnswer = (text: string | undefined): text is string =>
  fits(text, lineWidth) && widthOf(text) <= lineWidth && !text.includes("\n");

const shownFields = new WeakMap<AnkiNotetype, readonly number[]>();

/** The fields that cards show. Others are for the deck's author, such as a number. */
function fieldsShownBy(notetype: AnkiNotetype): readonly number[] {
  let shown = shownFields.get(notetype);
  if (!shown) {
    const tags = notetype.tmpls.flatMap(({ qfmt, afmt }) => [qfmt, afmt].flatMap(findTemplateTags));
    const names = new Set(
      tags.map(({ kind, value }) => kind === "replacement" && value.slice(value.lastIndexOf(":") + 1).trim()),
    );
    shown = notetype.flds.flatMap(({ name }, position) => (names.has(name) ? [position] : []));
    shownFields.set(notetype, shown);
  }
  return shown;
}

function makeSidesQuestion({ guid, notetype, fields }: NoteOfPackage): OpenQuestion[] {
  const shown = fieldsShownBy(notetype);
  const [question = 0, back = 1] = shown.length > 1 ? shown : [];
  const stem = textOf(fields[question] ?? "");
  const text = textOf(fields[back] ?? "");
  const answer = text?.split("\n")[0];
  if (!fits(stem, maxLength.stem) || !isAnswer(answer)) return [];
  return [{ guid, ord: 0, stem, answer, explanation: text === answer ? "" : explanationOf(fields[back]) }];
}

interface OtherAnswer {
  readonly text: string;
  readonly senses: readonly string[];
  readonly rank: number;
}

/** Sort key by width. The random part shuffles equal widths, or all questions would have the same options. */
const rankOf = (text: string, random: () => number) => widthOf(text) + random() / 2;

const fold = (text: string) =>
  text
    .normalize("NFKC")
    .toLowerCase()
    .replace(/[\s\p{P}]/gu, "") || text;

/** Whether the text is in a script without spaces between words. */
const hasJoinedWords = (text: string) => /[\u0e00-\u0e7f\u2e80-\uffef]/.test(text);
const inWords = (text: string) =>
  ` ${text
    .normalize("NFKC")
    .toLowerCase()
    .split(/[^\p{L}\p{M}\p{N}]+/u)
    .filter(Boolean)
    .join(" ")} `;

/**
 * Whether the answer only repeats the question, such as a word with its reading: "食[た]べる". In Chinese, a
 * longer word is another one: the capital of 巴西 is 巴西利亚.
 */
function repeatsQuestion({ stem, answer }: OpenQuestion): boolean {
  const plainAnswer = answer.replace(/\[[^\]]*\]/g, "");
  return fold(plainAnswer) === fold(stem) || inWords(plainAnswer).includes(inWords(stem));
}

/** Adds wrong options that look similar to the answer. */
function addOptions(openQuestions: readonly OpenQuestion[], random: () => number): DeckQuestion[] {
  const questions = openQuestions.filter((question) => !repeatsQuestion(question));
  const correctSensesByStem = new Map<string, Set<string>>();
  for (const { stem, answer } of questions) {
    const key = fold(stem);
    if (!correctSensesByStem.has(key)) correctSensesByStem.set(key, new Set());
    for (const sense of acceptedAnswers(answer)) correctSensesByStem.get(key)!.add(fold(sense));
  }
  // By script, sorted by width, so that similar answers are neighbours.
  const answersByScript = new Map<string, OtherAnswer[]>();
  for (const text of new Map(questions.map(({ answer }) => [fold(answer), answer])).values()) {
    const script = languageOfText(text) ?? "";
    if (!answersByScript.has(script)) answersByScript.set(script, []);
    answersByScript
      .get(script)!
      .push({ senses: acceptedAnswers(text).map(fold), text, rank: rankOf(text, random) });
  }
  for (const answers of answersByScript.values()) answers.sort((one, other) => one.rank - other.rank);

  return questions.flatMap(({ answer, ...question }) => {
    const correctSenses = correctSensesByStem.get(fold(question.stem))!;
    const isWrong = ({ senses, text }: OtherAnswer) =>
      !senses.some((sense) => correctSenses.has(sense)) && !question.stem.includes(text);
    const neighbours = answersByScript.get(languageOfText(answer) ?? "")!;
    const wrong = randomSample(nearest(neighbours, rankOf(answer, random), isWrong), wrongOptions, random);
    if (wrong.length === 0) return [];
    const options = randomSample([answer, ...wrong.map(({ text }) => text)], wrongOptions + 1, random);
    return [{ ...question, options, correct: [options.indexOf(answer)] }];
  });
}

/** Finds the answers with the closest ranks. `answers` must be sorted by rank. */
function nearest<Answer extends { rank: number }>(
  answers: readonly Answer[],
  targetRank: number,
  fits: (answer: Answer) => boolean,
): Answer[] {
  const found: Answer[] = [];
  let above = answers.findIndex(({ rank }) => rank >= targetRank);
  if (above < 0) above = answers.length;
  let below = above - 1;
  const distance = (index: number) =>
    answers[index] ? Math.abs(answers[index].rank - targetRank) : Number.POSITIVE_INFINITY;
  while (found.length < similarAnswers && (below >= 0 || above < answers.length)) {
    const next = answers[distance(above) <= distance(below) ? above++ : below--]!;
    if (fits(next)) found.push(next);
  }
  return found;
}

/** Picks random items. */
function randomSample<Item>(items: readonly Item[], count: number, random: () => number): Item[] {
  const remaining = [...items];
  const sample: Item[] = [];
  while (sample.length < count && remaining.length > 0)
    sample.push(...remaining.splice(Math.floor(random() * remaining.length), 1));
  return sample;
}

/** Makes the quiz questions of a deck. Skips notes that need their media, and long answers. */
export function makeQuestions(notes: readonly NoteOfPackage[], random: () => number): DeckQuestion[] {
  const choiceQuestions: DeckQuestion[] = [];
  const openByNotetype = new Map<number, OpenQuestion[]>();
  for (const note of notes) {
    const { editor } = noteLayout(note.notetype);
    if (editor === "occlusion") continue;
    if (editor === "choice") {
      const question = makeChoiceQuestion(note);
      if (question) choiceQuestions.push(question);
      continue;
    }
    const ofNote = editor === "cloze" ? makeClozeQuestions(note) : makeSidesQuestion(note);
    if (!openByNotetype.has(note.notetype.id)) openByNotetype.set(note.notetype.id, []);
    openByNotetype.get(note.notetype.id)!.push(...ofNote);
  }
  return [
    ...choiceQuestions,
    ...[...openByNotetype.values()].flatMap((questions) => addOptions(questions, random)),
  ];
}
