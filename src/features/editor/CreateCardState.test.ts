import { expect, it } from "vitest";
import { StockKind } from "../../core/db/notetypes/AnkiNotetype";
import { stockNotetypeForKind } from "../../core/db/setup/buildStockNotetypes";
import { nextNote } from "./CreateCardState";

it("moves text that was typed during a save to the next note", () => {
  const selectedNotetype = stockNotetypeForKind(StockKind.basic);
  const saved = { selectedNotetype, fields: ["one", "eins"], hasChosenDeck: false, tags: ["numbers"] };
  expect(nextNote(saved)).toMatchObject({ fields: ["", ""], tags: ["numbers"] });
  expect(nextNote(saved, { ...saved, fields: ["onetwo", "eins"] }).fields).toEqual(["two", ""]);
  expect(nextNote(saved, { ...saved, fields: ["one", "einstwo"] }).fields).toEqual(["two", ""]);
});
