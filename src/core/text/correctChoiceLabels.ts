import { type ChoiceOption, findChoiceOptions, foldChoiceLabel, lineEnd } from "./choice";
import { decodeEntities, hasMedia, isBlankHtml, replaceTags } from "./html";
import { removeSoundTags } from "./removeSoundTags";
import { foldAnswer } from "./typedAnswer";

const chineseFiller = "答案 答 正确 标准 参考 本题 符合题意 选项 选择 选 两项 项 应 故 所以 因此 的 是 为";
const englishFiller =
  "the correct right answer answers ans option options choice choices key is are it's both only";
const fillerSigns = String.raw`[\s,:;、。"“”「」*【】[\]✓✔✅]+|\.(?!\d)|[-–—]\s`;
/** Words and signs around an answer that do not matter: "【答案】B", "The correct answer is B.", "B项正确". */
const filler = String.raw`${fillerSigns}|${chineseFiller.replaceAll(" ", "|")}|\b(?:${englishFiller.replaceAll(" ", "|")})\b`;
const allFiller = new RegExp(filler, "gi");
const fillerAtAnEnd = new RegExp(`^(?:${filler}) ?| ?(?:${filler})$`, "i");

const and = String.raw`[,;、/|&+\n]|\band\b|以及|[和与及跟]`;
/** "A、C", "A C", "(A)(C)" */
const betweenLabels = new RegExp(String.raw`${and}|[\s.()[\]]`, "i");
/** "Berlin and Rome", "A. Berlin C. Rome" */
const betweenOptions = new RegExp(String.raw`${and}|\s(?=\(?[a-z][).:、])`, "i");

/** A reason before the answer: "A项错误，故选B". */
const reasonBefore = /^.*(?:故|所以|因此)(?=(?:本题|正确)?(?:应?选|答案))/s;
/** Remarks such as "B（巴黎）", but not the labels in "(A)(B)". */
const remarks = /\((?![a-z]\))[^()]*\)/gi;
/**
 * The end of a sentence, or the start of a reason. The dots of "B. Paris" and "e.g. here" end none, nor does
 * the line break after "答案：".
 */
const sentenceEnd = /(?<![:】])\n|。|(?<!^\W?\w)\.\s(?![a-z])|因为|解析|\b(?:[Bb]ecause|[Ss]ince)\b/m;

/** Options and answers may use different words for true and false, such as "对" and "√". */
const truths = [
  ["true", "t", "yes", "y", "right", "correct", "对", "是", "正确", "√", "✓", "✔", "✅", "○"],
  ["false", "f", "no", "n", "wrong", "incorrect", "错", "否", "错误", "不对", "不正确", "x", "✗", "✘", "❌"],
];

/** How many characters of an answer field are read. Imported fields can have any length. */
const maxAnswerLength = 500;

/**
 * The normalized labels of the options that an answer field names. Either the whole field names options, or
 * its first sentence does and no other sentence names another option, or a reason follows a letter. If in
 * doubt, the list is empty, and learners judge their answers themselves: a wrong guess would teach them
 * something false.
 */
export function correctChoiceLabels(options: readonly ChoiceOption[], answerHtml: string): string[] {
  const answer = readable(answerHtml).slice(0, maxAnswerLength);
  // The most common case.
  if (options.some(({ label }) => label === answer)) return [foldChoiceLabel(answer)];
  if (listsAll(options, answerHtml)) return [];
  const namedOptions = withNames(options);
  // Tried first, since options may look like several sentences: "St. Louis".
  const whole = labelsIn(answer, namedOptions);
  if (whole.length > 0) return whole;
  const [first = "", ...others] = answer.replace(reasonBefore, "").replace(remarks, "").split(sentenceEnd);
  const labels = labelsIn(first, namedOptions);
  if (labels.length === 0) return labelWithReason(answer, options);
  const isAgreed = (sentence: string) =>
    labelsIn(sentence, namedOptions).every((label) => labels.includes(label));
  return others.every(isAgreed) ? labels : [];
}

/** Whether the whole answer field names options, without a reason. */
export const namesOnlyOptions = (options: readonly ChoiceOption[], answerHtml: string): boolean =>
  labelsIn(readable(answerHtml).slice(0, maxAnswerLength), withNames(options)).length > 0;

/**
 * A letter with a reason. In "B. subtilis", "c. 1500", "A. M. Turing" and "B - cells", it is part of a name.
 */
const letterWithReason = /^\(?([A-Za-z])(?:[)、]|(?:\.| [-–—] )(?! ?(?:[a-z\d]|[A-Z]\.)))(.+)/s;
/** A negation, or another line that starts with a letter. */
const doubt = /\b(?:no|not|never|wrong|false|incorrect)\b|n['’]t\b|[不错非否]|\n\(?[a-z][).:、]/i;
/** Each Chinese character counts as a word. */
const wordsIn = (text: string): readonly string[] =>
  text.match(/\p{Script=Han}|[^\P{L}\p{Script=Han}]+|\d+/gu) ?? [];

/**
 * "B. It is the capital." means B. Returns nothing if the reason has a negation or a word of another option:
 * "A. Einstein was right" may mean Albert.
 */
function labelWithReason(answer: string, options: readonly ChoiceOption[]): string[] {
  const [, letter, reason = ""] = letterWithReason.exec(answer) ?? [];
  const own = options.find(({ label }) => label === letter);
  // The part that was cut off may mention other options.
  if (!own || doubt.test(reason) || answer.length === maxAnswerLength) return [];
  const wordsOf = ({ label, text }: ChoiceOption) => wordsIn(`${label} ${text.toLowerCase()}`);
  const ownWords = wordsOf(own);
  const others = options.flatMap(wordsOf).filter((word) => !ownWords.includes(word));
  const reasonWords = wordsIn(`${reason} ${reason.toLowerCase()}`);
  return reasonWords.some((word) => others.includes(word)) ? [] : [foldChoiceLabel(own.label)];
}

/**
 * Whether the answer field repeats all options, with the right one in bold or a remark on each. Its first
 * option is not the answer then.
 */
function listsAll(options: readonly ChoiceOption[], answerHtml: string): boolean {
  const list = findChoiceOptions(answerHtml);
  return list !== undefined && isBlankHtml(list.before) && list.options.length === options.length;
}

/** Whether an answer has more content than the labels. "选B" and "The answer is B." do not. */
export function saysMoreThanLabels(answerHtml: string, labels: readonly string[]): boolean {
  const letters = readable(answerHtml).replace(allFiller, " ").split(betweenLabels).join("");
  return hasMedia(answerHtml) || [...foldChoiceLabel(letters)].sort().join("") !== labels.join("");
}

/** The visible text, with normalized characters and spaces. Line breaks stay. */
const readable = (html: string) =>
  decodeEntities(replaceTags(removeSoundTags(html).replace(lineEnd, "\n"), " "))
    .normalize("NFKC")
    .replace(/\s+/g, (blanks) => (blanks.includes("\n") ? "\n" : " "))
    .trim();

interface NamedOption {
  readonly label: string;
  readonly names: readonly string[];
}

function withNames(options: readonly ChoiceOption[]): NamedOption[] {
  const truthOf = (text: string) => truths.find((words) => words.includes(foldAnswer(text)));
  // "Right" means "true" if "Wrong" is also an option, but not with "Left". A third one may be "Not given".
  const areTruths =
    options.length < 4 && truths.every((words) => options.some(({ text }) => truthOf(text) === words));
  return options.map(({ label, text }) => {
    const texts = (areTruths && truthOf(text)) || [text];
    return {
      label: foldChoiceLabel(label),
      names: [label, `${label} ${text}`, ...texts].map(nameOf).filter(Boolean),
    };
  });
}

/** Normalizes an option: "(B) Paris" and "B. Paris" are equal, and so are "Both A and B" and "A and B." */
const nameOf = (text: string) =>
  foldAnswer(text.trim().replace(/^\(?([a-z])(?:[).:、]| [-–—] )/i, "$1 ")).replace(/^both |\.$/g, "");

/**
 * The options that a sentence names. Filler is removed step by step, since options may start with it: "答案：是".
 */
function labelsIn(sentence: string, options: readonly NamedOption[]): string[] {
  let rest = sentence;
  // A limit, since an imported field may consist of filler words only.
  for (let bits = 0; bits < 12; bits++) {
    const labels = labelsOf(rest, options);
    const shorter = rest.replace(fillerAtAnEnd, "");
    if (labels.length > 0 || shorter === rest) return labels;
    rest = shorter;
  }
  return [];
}

/** The whole text must be one option, a list of labels, or a list of options. */
function labelsOf(text: string, options: readonly NamedOption[]): string[] {
  const one = optionsCalled(text, options);
  if (one.length > 0) return one.length === 1 ? one : [];
  const words = text.split(betweenLabels).filter(Boolean);
  const letters = (words.length === 1 ? [...words[0]!] : words).map(foldChoiceLabel);
  const areLabels = letters.every((letter) => options.some(({ label }) => label === letter));
  const named = (areLabels ? letters : text.split(betweenOptions).filter(Boolean)).map((name) =>
    optionsCalled(name, options),
  );
  const labels = named.flat();
  const isClear = named.every(({ length }) => length === 1) && new Set(labels).size === labels.length;
  return isClear ? labels : [];
}

function optionsCalled(text: string, options: readonly NamedOption[]): string[] {
  // The app stores capital letters. So "A" is always the first option, even if another one is the vitamin A.
  if (options.some(({ label }) => label === text)) return [text];
  const name = nameOf(text);
  return options.filter(({ names }) => names.includes(name)).map(({ label }) => label);
}
