import { expect, it } from "vitest";
import { cleanDeckName, withDeckAbove } from "./deckNames";

const label = { zh: "卡包", en: "Deck" };

it.each([
  ["Verbs", label],
  ["Default::French::Verbs", { zh: "卡包 · 默认 • French", en: "Deck · Default • French" }],
])("adds the parent decks of %s to a label", (name, expected) => {
  expect(withDeckAbove(label, name)).toEqual(expected);
});

it("shortens a long name, but cuts no emoji in half", () => {
  const long = "a".repeat(198);
  expect(cleanDeckName(`${long}👍🏽 and more`)).toBe(`${long}…`);
});
