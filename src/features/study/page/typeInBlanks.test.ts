import { expect, it } from "vitest";
import { ankiCard } from "../../../core/db/AnkiCard";
import { ankiNote } from "../../../core/db/AnkiNote";
import type { CardId, DeckId, NoteId } from "../../../core/db/ids";
import { StockKind } from "../../../core/db/notetypes/AnkiNotetype";
import { stockNotetypeForKind } from "../../../core/db/setup/buildStockNotetypes";
import { DailyCardItem } from "../../cards/DailyCardItem";
import { type CheckedAnswer, checkTypedAnswers, typeInBlanks } from "./typeInBlanks";

function aCard(kind: number, flds: readonly string[]) {
  const notetype = stockNotetypeForKind(kind);
  const nid = 1 as NoteId;
  return new DailyCardItem({
    card: ankiCard({ id: 1 as CardId, nid, did: 1 as DeckId, ord: 0 }),
    note: ankiNote({ id: nid, guid: "g", mid: notetype.id, flds }),
    notetype,
  });
}

const backOf = (card: DailyCardItem, { typedAnswer }: CheckedAnswer) =>
  card.withTypedAnswer(typedAnswer).rendered.answerHtml;

it.each([
  ["Paris", "paris", true],
  ["<b>Paris</b><br>", " Paris ", true],
  ["AT&amp;T [sound:att.mp3]", "at&t", true],
  ['"quoted"', '"quoted"', true],
  ["Paris", "Bonn", false],
  ["", "", false],
])("judges a typed answer as the card's back does: %s, %s", (back, typed, isCorrect) => {
  const card = aCard(StockKind.typeAnswer, ["Capital of France?", back]);
  const checked = checkTypedAnswers(card, [typed]);
  expect(checked.isCorrect).toBe(isCorrect);
  expect(backOf(card, checked).includes("typeGood")).toBe(isCorrect);
});

it("compares each blank with its own answer, and is right if all are", () => {
  const text = "{{c1::<i>Paris</i>::city}} is in {{c1::France}}, not in {{c2::Spain}}";
  const card = aCard(StockKind.typeToCompare, [text, ""]);
  expect(typeInBlanks(card)).toMatchObject([{ hint: "city" }, { hint: undefined }]);
  expect(checkTypedAnswers(card, ["paris", "France"]).isCorrect).toBe(true);
  expect(checkTypedAnswers(card, ["Paris"]).isCorrect).toBe(false);
  expect(checkTypedAnswers(card, ["the Paris", "France"]).isCorrect).toBeUndefined();
  expect(checkTypedAnswers(card, ["the Paris", "Spain"]).isCorrect).toBe(false);
  const wrong = checkTypedAnswers(card, ["Paris", 'Fr"nce']);
  expect(wrong.isCorrect).toBe(false);
  expect(backOf(card, wrong)).toContain('<span class="typeGood">Paris</span>');
  expect(backOf(card, wrong)).toContain("&quot;");
});

it("finds no blanks on other cards", () => {
  const card = aCard(StockKind.cloze, ["{{c1::Paris}}", ""]);
  expect(typeInBlanks(card)).toEqual([]);
  expect(checkTypedAnswers(card, []).isCorrect).toBe(false);
});
