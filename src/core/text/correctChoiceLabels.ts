import { type ChoiceOption, foldChoiceLabel, lineEnd } from "./choice";
import { decodeEntities, hasMedia, replaceTags } from "./html";
import { removeSoundTags } from "./removeSoundTags";
import { foldAnswer } from "./typedAnswer";

/** What leads to an answer: "【答案】", "本题应选", "The correct answer is". */
const leadIn =
  /^(?:[\s,.:;、*【】[\]✅]|-\s|因此|所以|本题|故|应|正确|标准|参考|答案?|选项|选择?|[的是为解]|(?:the|correct|right|answers?|ans|options?|choices?|key|is|are|it's|both)(?![a-z]))+/i;
const onlyLeadIn = new RegExp(`${leadIn.source}$`, "i");
/** Where the answer has been said, and something is said of it. */
const reason =
  /\s?(?:\n|。|\.(?:\s|$)|[【】]|(?<=.)[(✓]|解析|因为|[两选]?项|(?<!都)正确|\b(?:because|since|only)\b|\b(?:is|are) (?:the )?(?:correct|right)\b)/i;
const betweenAnswers = /\s?(?:[,;、/|&+\n]|\band\b|以及|[和与及跟])\s?/i;
/** "B: see page 5", "(B) as in France", "B 因为". But "A cat", "A 不对" and "A, B are wrong" do not mean A. */
const leadingLabel =
  /^[([]?([a-z])(?:(?:[)\].:]|\s[-–—]\s)(?!\s?[a-z](?:$|[^a-z\s]))|[,;、](?!\s?[a-z](?![a-z]))|\s(?![不错非])[\u2e80-\uffef])/i;
/** Options and answers call the same thing "对" and "√". */
const truths = [
  ["true", "t", "yes", "对", "是", "正确", "√", "✓"],
  ["false", "f", "no", "错", "否", "错误", "×", "✗"],
];

/** On one line for each line of the field, without sounds. */
const textOfField = (html: string) =>
  decodeEntities(replaceTags(removeSoundTags(html).replace(lineEnd, "\n"), " ")).trim();

/** With plain signs and single blanks. */
const simplified = (text: string) =>
  text
    .normalize("NFKC")
    .replace(/[“”"「」*]/g, "")
    .replace(/\s+/g, (blanks) => (blanks.includes("\n") ? "\n" : " "))
    .trim();

/**
 * The folded labels of the options that the text of an answer field means. None when that is not sure: then the learner
 * is the judge.
 */
export function correctChoiceLabels(options: readonly ChoiceOption[], answerHtml: string): string[] {
  // Whatever stands further down is no answer, and a stranger's field may have no end.
  const written = textOfField(answerHtml).slice(0, 1000);
  const answer = simplified(written);
  const named = answer.replace(leadIn, "");
  const [said = ""] = named.split(reason, 1);
  const readings = [
    ...[...new Set([written, answer, named])].map((whole) => () => [whole]),
    () => [textBehindLeadIn(options, answer)],
    () => named.split(betweenAnswers),
    () => said.split(betweenAnswers),
    () => [leadingLabel.exec(named)?.[1] ?? ""],
  ];
  for (const piecesOf of readings) {
    const found = piecesOf()
      .filter(Boolean)
      .map((piece) => labelsOf(options, piece));
    const labels = found.flat();
    const isClear = found.every(({ length }) => length > 0) && new Set(labels).size === labels.length;
    if (labels.length > 0 && isClear) return labels;
  }
  return [];
}

/** "答案：是", "答案：应用层": an option may begin with a word that leads to answers, too. */
function textBehindLeadIn(options: readonly ChoiceOption[], answer: string): string {
  const all = foldAnswer(answer);
  const found = options.find(({ text }) => {
    const end = foldAnswer(text);
    return end !== "" && all.endsWith(end) && onlyLeadIn.test(all.slice(0, -end.length));
  });
  return found?.text ?? "";
}

/** "选B" and "The answer is B." tell whoever knows that B is right nothing new. */
export function saysMoreThanLabels(answerHtml: string, labels: readonly string[]): boolean {
  const said = simplified(textOfField(answerHtml)).replace(leadIn, "").split(reason).join("");
  const letters = said
    .split(betweenAnswers)
    .join("")
    .replace(/[^\p{L}\p{N}]/gu, "");
  return hasMedia(answerHtml) || [...foldChoiceLabel(letters)].sort().join("") !== labels.join("");
}

function labelsOf(options: readonly ChoiceOption[], said: string): string[] {
  const isLabel = (label: string, text: string) => foldChoiceLabel(label) === foldChoiceLabel(text);
  const bare = (folded: string) => folded.replace(/[\s()[\].:,=–—-]/g, "");
  // "A and B." may be an option, too.
  const unended = (folded: string) => folded.replace(/\.$/, "");
  const saidFolded = foldAnswer(said);
  const truth = truths.find((words) => words.includes(saidFolded));
  // The app itself writes letters. So "A" is the first option, also where another one is the vitamin A.
  const ways: ((option: ChoiceOption) => boolean)[] = [
    ({ label }) => label === said,
    ({ text }) => text === said,
    ({ label }) => isLabel(label, said.replace(/\.$/, "")),
    ({ text }) => text !== "" && unended(foldAnswer(text)) === unended(saidFolded),
    ({ label, text }) => bare(foldAnswer(label + text)) === bare(saidFolded),
    ({ text }) => truth?.includes(foldAnswer(text)) ?? false,
  ];
  for (const isMeant of ways) {
    const meant = options.filter(isMeant);
    if (meant.length === 1) return [foldChoiceLabel(meant[0]!.label)];
  }
  // "ACD", "A C D" and "(A)(C)", but not "CAT".
  const letters = [...said.replace(/\s(?=[a-z](?![a-z]))|[()[\].]/gi, "")].map(foldChoiceLabel);
  return letters.every((letter) => options.some(({ label }) => isLabel(label, letter))) ? letters : [];
}
