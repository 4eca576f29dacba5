import { expect, it } from "vitest";
import type { NotetypeId } from "../../src/core/db/ids";
import { ankiNotetype, cardTemplate, noteField, StockKind } from "../../src/core/db/notetypes/AnkiNotetype";
import { stockNotetypeForKind } from "../../src/core/db/setup/buildStockNotetypes";
import { type DeckQuestion, makeQuestions } from "./makeQuestions";

const questionsOf = (kind: number, notes: readonly (readonly string[])[]) =>
  makeQuestions(
    notes.map((fields, index) => ({ guid: `n${index}`, notetype: stockNotetypeForKind(kind), fields })),
    Math.random,
  );
const answerOf = ({ options, correct }: DeckQuestion) => correct.map((index) => options[index]).join("+");

it("makes a question of each choice note, and of each blank, with the `ord` of its card", () => {
  const [choice] = questionsOf(StockKind.choice, [
    ["2, 3?", "A. two<br>B. four<br>C. three", "A, C", "Primes"],
  ]);
  expect(choice).toMatchObject({ options: ["two", "four", "three"], correct: [0, 2], explanation: "Primes" });
  const blanks = questionsOf(StockKind.cloze, [
    ["{{c1::Rome}} is in {{c2::Italy::land}}."],
    ["{{c1::Bonn}} is old."],
  ]);
  expect(blanks.map(({ stem, ord }) => [stem, ord])).toEqual([
    ["＿＿ is in Italy.", 0],
    ["Rome is in ＿＿ (land).", 1],
    ["＿＿ is old.", 0],
  ]);
});

it("never offers a second correct option, or one in another script", () => {
  const questions = questionsOf(StockKind.basic, [
    ["a bank", "银行<br>where money is"],
    ["A Bank!", "河岸"],
    ["water", "水"],
    ["fire", "火"],
    ["to run", "run"],
  ]);
  expect(questions.map(answerOf)).toEqual(["银行", "河岸", "水", "火"]);
  for (const { options } of questions.slice(0, 2)) expect([...options].sort()).toHaveLength(3);
  expect(questions.flatMap(({ options }) => options)).not.toContain("run");
});

it("omits options that would be correct as well", () => {
  const questions = questionsOf(StockKind.basic, [
    ["vast", "巨大的"],
    ["big", "大的；巨大的"],
    ["small", "小的"],
    ["fast", "快的"],
  ]);
  const optionsFor = (word: string) => questions.find(({ stem }) => stem === word)!.options.toSorted();
  expect(optionsFor("vast")).toEqual(["小的", "巨大的", "快的"]);
  expect(optionsFor("big")).toEqual(["大的；巨大的", "小的", "快的"]);
});

it("draws wrong options from the whole deck, even if all answers have the same length", () => {
  const notes = Array.from({ length: 100 }, (_, index) => [`Question ${index}`, `answer ${index + 100}`]);
  const wrong = questionsOf(StockKind.basic, notes).flatMap(({ options, correct }) =>
    options.filter((_option, index) => !correct.includes(index)),
  );
  expect(new Set(wrong).size).toBeGreaterThan(50);
});

it("makes no question whose answer only repeats it", () => {
  const questions = questionsOf(StockKind.basic, [
    ["食べる", "食[た]べる"],
    ["run", "to run (fast)"],
    ["H", "hydrogen"],
    ["C", "carbon"],
    ["巴西", "巴西利亚"],
    ["法国", "巴黎"],
  ]);
  expect(questions.map(({ stem }) => stem)).toEqual(["H", "C", "巴西", "法国"]);
});

it("uses only fields that cards show", () => {
  const flds = ["Id", "Word", "Meaning"].map((name, ord) => noteField({ name, ord }));
  const tmpls = [cardTemplate({ name: "", ord: 0, qfmt: "{{Word}}", afmt: "{{FrontSide}}{{text:Meaning}}" })];
  const notetype = ankiNotetype({ id: 7 as NotetypeId, name: "Words", flds, tmpls });
  const words = [
    ["run", "run", "跑"],
    ["swim", "swim", "游泳"],
  ];
  const questions = makeQuestions(
    words.map((fields, index) => ({ guid: `n${index}`, notetype, fields })),
    Math.random,
  );
  expect(questions.map((question) => [question.stem, answerOf(question)])).toEqual([
    ["run", "跑"],
    ["swim", "游泳"],
  ]);
});

it.each([
  ["a picture", ["<img src=a.png> Who?", "Ada"]],
  ["only a sound", ["[sound:a.mp3]", "Ada"]],
  ["a formula", ["\\(x^2\\)", "Ada"]],
  ["a long answer", ["Why?", "Because it rains, and whoever walks in the rain gets wet"]],
])("makes no question of %s", (_what, fields) => {
  expect(questionsOf(StockKind.basic, [fields, ["Who?", "Bob"], ["Where?", "Oslo"]])).toHaveLength(2);
});

it("handles many unclosed image tags in linear time", () => {
  const start = process.cpuUsage();
  questionsOf(StockKind.choice, [["2, 3?", "A. two<br>B. three", "A, B", "<img ".repeat(100_000)]]);
  expect(process.cpuUsage(start).user / 1000).toBeLessThan(1500);
});
