import { expect, it } from "vitest";
import { StockKind } from "../../core/db/notetypes/AnkiNotetype";
import { stockNotetypeForKind } from "../../core/db/setup/buildStockNotetypes";
import { nextNote } from "./CreateCardState";

it("begins the next card with what was typed while the last one was stored", () => {
  const selectedNotetype = stockNotetypeForKind(StockKind.basic);
  const saved = { selectedNotetype, fields: ["one", "eins"], hasChosenDeck: false, tags: ["numbers"] };
  expect(nextNote(saved)).toMatchObject({ fields: ["", ""], tags: ["numbers"] });
  expect(nextNote(saved, { ...saved, fields: ["onetwo", "eins"] }).fields).toEqual(["two", ""]);
});
