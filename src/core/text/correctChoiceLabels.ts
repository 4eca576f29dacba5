import { type ChoiceOption, findChoiceOptions, foldChoiceLabel, lineEnd } from "./choice";
import { decodeEntities, hasMedia, isBlankHtml, replaceTags } from "./html";
import { removeSoundTags } from "./removeSoundTags";
import { foldAnswer } from "./typedAnswer";

const idleChinese = "答案 答 正确 标准 参考 本题 符合题意 选项 选择 选 两项 项 应 故 所以 因此 的 是 为";
const idleEnglish =
  "the correct right answer answers ans option options choice choices key is are it's both only";
const idleSigns = String.raw`[\s,:;、。"“”「」*【】[\]✓✔✅]+|\.(?!\d)|[-–—]\s`;
/** What stands around an answer and says nothing itself: "【答案】B", "The correct answer is B.", "B项正确". */
const idle = String.raw`${idleSigns}|${idleChinese.replaceAll(" ", "|")}|\b(?:${idleEnglish.replaceAll(" ", "|")})\b`;
const allIdle = new RegExp(idle, "gi");
const idleAtAnEnd = new RegExp(`^(?:${idle}) ?| ?(?:${idle})$`, "i");

const and = String.raw`[,;、/|&+\n]|\band\b|以及|[和与及跟]`;
/** "A、C", "A C", "(A)(C)" */
const betweenLabels = new RegExp(String.raw`${and}|[\s.()[\]]`, "i");
/** "Berlin and Rome", "A. Berlin C. Rome" */
const betweenOptions = new RegExp(String.raw`${and}|\s(?=\(?[a-z][).:、])`, "i");

/** Whoever reasons first names the answer at the end: "A项错误，故选B". */
const reasonBefore = /^.*(?:故|所以|因此)(?=(?:本题|正确)?(?:应?选|答案))/s;
/** "B（巴黎）", but not "(A)(B)". */
const remarks = /\((?![a-z]\))[^()]*\)/gi;
/** Or where a reason begins. "B. Paris" and "e.g. here" go on after the dot, and "答案：" on the next line. */
const sentenceEnd = /(?<![:】])\n|。|(?<!^\W?\w)\.\s(?![a-z])|因为|解析|\b(?:[Bb]ecause|[Ss]ince)\b/m;

/** Options and answers call the same thing "对" and "√". */
const truths = [
  ["true", "t", "yes", "y", "right", "correct", "对", "是", "正确", "√", "✓", "✔", "✅", "○"],
  ["false", "f", "no", "n", "wrong", "incorrect", "错", "否", "错误", "不对", "不正确", "x", "✗", "✘", "❌"],
];

/** Whatever stands further down is no answer, and a stranger's field may have no end. */
const longestAnswer = 500;

/**
 * The folded labels of the options that an answer field means. All of the field has to name options, or else its first
 * sentence; then no other sentence may name another option. Or the field gives a reason behind a letter. When in doubt
 * there are none: a wrong guess would tell the learner a lie, and without one the learner is the judge.
 */
export function correctChoiceLabels(options: readonly ChoiceOption[], answerHtml: string): string[] {
  const answer = readable(answerHtml).slice(0, longestAnswer);
  // Most answers are no more than that.
  if (options.some(({ label }) => label === answer)) return [foldChoiceLabel(answer)];
  if (listsAll(options, answerHtml)) return [];
  const known = withNames(options);
  // The names of options may look like several sentences: "St. Louis".
  const whole = labelsIn(answer, known);
  if (whole.length > 0) return whole;
  const [first = "", ...others] = answer.replace(reasonBefore, "").replace(remarks, "").split(sentenceEnd);
  const labels = labelsIn(first, known);
  if (labels.length === 0) return labelWithReason(answer, options);
  const isAgreed = (sentence: string) => labelsIn(sentence, known).every((label) => labels.includes(label));
  return others.every(isAgreed) ? labels : [];
}

/** In "B. subtilis", "c. 1500", "A. M. Turing" and "B - cells", the letter belongs to what follows. */
const letterWithReason = /^\(?([A-Za-z])(?:[)、]|(?:\.| [-–—] )(?! ?(?:[a-z\d]|[A-Z]\.)))(.+)/s;
/** A denial, or another line with a letter of its own. */
const doubt = /\b(?:no|not|never|wrong|false|incorrect)\b|n['’]t\b|[不错非否]|\n\(?[a-z][).:、]/i;
/** Each Chinese character is one. */
const wordsIn = (text: string): readonly string[] =>
  text.match(/\p{Script=Han}|[^\P{L}\p{Script=Han}]+|\d+/gu) ?? [];

/**
 * "B. It is the capital." means B, as long as the reason gives no doubt and has no word of another option: "A. Einstein was
 * right" may mean Albert.
 */
function labelWithReason(answer: string, options: readonly ChoiceOption[]): string[] {
  const [, letter, reason = ""] = letterWithReason.exec(answer) ?? [];
  const own = options.find(({ label }) => label === letter);
  // What was cut off may speak of others.
  if (!own || doubt.test(reason) || answer.length === longestAnswer) return [];
  const wordsOf = ({ label, text }: ChoiceOption) => wordsIn(`${label} ${text.toLowerCase()}`);
  const ownWords = wordsOf(own);
  const others = options.flatMap(wordsOf).filter((word) => !ownWords.includes(word));
  const said = wordsIn(`${reason} ${reason.toLowerCase()}`);
  return said.some((word) => others.includes(word)) ? [] : [foldChoiceLabel(own.label)];
}

/** All options once more, with the right one in bold or something said of each: the first is no more meant than the others. */
function listsAll(options: readonly ChoiceOption[], answerHtml: string): boolean {
  const list = findChoiceOptions(answerHtml);
  return list !== undefined && isBlankHtml(list.before) && list.options.length === options.length;
}

/** "选B" and "The answer is B." tell whoever knows that B is right nothing new. */
export function saysMoreThanLabels(answerHtml: string, labels: readonly string[]): boolean {
  const letters = readable(answerHtml).replace(allIdle, " ").split(betweenLabels).join("");
  return hasMedia(answerHtml) || [...foldChoiceLabel(letters)].sort().join("") !== labels.join("");
}

/** With plain signs and single blanks, on one line for each line of the field. */
const readable = (html: string) =>
  decodeEntities(replaceTags(removeSoundTags(html).replace(lineEnd, "\n"), " "))
    .normalize("NFKC")
    .replace(/\s+/g, (blanks) => (blanks.includes("\n") ? "\n" : " "))
    .trim();

interface KnownOption {
  readonly label: string;
  readonly names: readonly string[];
}

function withNames(options: readonly ChoiceOption[]): KnownOption[] {
  const truthOf = (text: string) => truths.find((words) => words.includes(foldAnswer(text)));
  // "Right" is true beside "Wrong", and a direction beside "Left". The third option may be "Not given".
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

/** "(B) Paris" and "B. Paris" are the same, and so are "Both A and B" and "A and B." */
const nameOf = (text: string) =>
  foldAnswer(text.trim().replace(/^\(?([a-z])(?:[).:、]| [-–—] )/i, "$1 ")).replace(/^both |\.$/g, "");

/** What is idle goes bit by bit, as an option may begin with it, too: "答案：是". */
function labelsIn(sentence: string, options: readonly KnownOption[]): string[] {
  let rest = sentence;
  // No answer needs more of it, and a stranger's field may be nothing else.
  for (let bits = 0; bits < 12; bits++) {
    const labels = labelsOf(rest, options);
    const shorter = rest.replace(idleAtAnEnd, "");
    if (labels.length > 0 || shorter === rest) return labels;
    rest = shorter;
  }
  return [];
}

/** All of the text has to be one option, or labels, or several options. */
function labelsOf(text: string, options: readonly KnownOption[]): string[] {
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

function optionsCalled(text: string, options: readonly KnownOption[]): string[] {
  // The app itself writes capitals. So "A" is the first option, also where another one is the vitamin A.
  if (options.some(({ label }) => label === text)) return [text];
  const name = nameOf(text);
  return options.filter(({ names }) => names.includes(name)).map(({ label }) => label);
}
