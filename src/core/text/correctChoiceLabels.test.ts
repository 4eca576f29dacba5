import { expect, it } from "vitest";
import { findChoiceOptions } from "./choice";
import { correctChoiceLabels, saysMoreThanLabels } from "./correctChoiceLabels";

const optionsOf = (html: string) => findChoiceOptions(html)!.options;
const cities = optionsOf("A. Berlin<br>B. Paris<br>C. Rome<br>D. A cat");
const blood = optionsOf("A. O<br>B. CAD<br>C. 33<br>D. beta");
const notes = optionsOf("A. C<br>B. D<br>C. A<br>D. B");
const isTrue = optionsOf("A. 正确<br>B. 错误");
const layers = optionsOf("A. 是<br>B. 应用层<br>C. is<br>D. A and B");
it.each([
  ["B", "B", cities],
  ["b", "B", cities],
  ["Ｂ", "B", cities],
  ["<b>B</b>", "B", cities],
  ["答案：B", "B", cities],
  ["【参考答案】b", "B", cities],
  ["Answer: C", "C", cities],
  ["B. Paris", "B", cities],
  ["(B) Paris", "B", cities],
  ["B Paris", "B", cities],
  ["B 因为它是首都", "B", cities],
  ["B<br>Because it is the capital.", "B", cities],
  ["Paris", "B", cities],
  ["Berlin", "A", cities],
  ["A cat", "D", cities],
  ["AC", "AC", cities],
  ["A, C", "AC", cities],
  ["A、C、D", "ACD", cities],
  ["A &amp; C", "AC", cities],
  ["A和C", "AC", cities],
  ["(A)(C)", "AC", cities],
  ["[A, C]", "AC", cities],
  ["A.C", "AC", cities],
  ["A and C", "AC", cities],
  ["选B", "B", cities],
  ["正确答案是 B。因为它是首都", "B", cities],
  ["The correct answer is B.", "B", cities],
  ["【答案】B【解析】A 是德国的首都。", "B", cities],
  ["本题应选B项", "B", cities],
  ["B（巴黎）", "B", cities],
  ["B is correct because A is in Germany", "B", cities],
  ["paris.", "B", cities],
  ["A. Berlin<br>C. Rome", "AC", cities],
  ["Answers: A, B and C", "ABC", cities],
  ["AC。因为都对", "AC", cities],
  ["B<br>A. 德国首都<br>C. 意大利首都", "B", cities],
  ["A项错误，故选B", "B", cities],
  ["ABD正确，故选C", "C", cities],
  ["ABD正确，C错误", "", cities],
  ["ABD正确，选C", "", cities],
  ["A<br>C<br>因为都对", "", cities],
  ["A. Berlin is German.<br>B. Paris is French.", "", cities],
  ["The answer is B. Berlin is in Germany.", "B", cities],
  ["【答案】<br>B<br>【解析】A 是德国的首都。", "B", cities],
  ["A、C两项错误，B项正确", "", cities],
  ["A.Berlin C.Rome", "AC", cities],
  ["(A) Berlin (C) Rome", "AC", cities],
  ["A: wrong. B: right.", "", cities],
  ["A. Berlin<br><b>B. Paris</b><br>C. Rome<br>D. A cat", "", cities],
  ["A 不对，选B", "", cities],
  ["A, B are wrong", "", cities],
  ["A or B", "", cities],
  ["cat", "", cities],
  ["A dog", "", cities],
  ["Ansel Adams", "", cities],
  ["ABBA", "", cities],
  ["F", "", cities],
  ["", "", cities],
  ["B. CAD", "B", blood],
  ["B. see CAD", "", blood],
  ["O", "A", blood],
  ["C", "C", notes],
  ["答案：C", "C", notes],
  ["The correct answer is C.", "C", notes],
  ["A,B", "AB", notes],
  ["对", "A", isTrue],
  ["×", "B", isTrue],
  ["X", "B", isTrue],
  ["答案：对", "A", isTrue],
  ["答案：正确", "A", isTrue],
  ["答案：是", "A", layers],
  ["正确答案是应用层。", "B", layers],
  ["Answer: is", "C", layers],
  ["A and B.", "D", layers],
  ["Both A and B", "D", layers],
])("takes the answer %j for the option %j", (answer, labels, options) => {
  expect(correctChoiceLabels(options, answer).join("")).toBe(labels);
});

it.each([
  ["选B", false],
  ["The answer is B.", false],
  ["B. Paris", true],
  ["B <img src=map.png>", true],
])("knows whether the answer %j says more than that B is right", (answer, saysMore) => {
  expect(saysMoreThanLabels(answer, ["B"])).toBe(saysMore);
});
