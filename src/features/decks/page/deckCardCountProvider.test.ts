/*
 * Checks the card counts per deck in a small test collection, for combinations of search text and
 * card type. One deck lies within the other, so the cases also show how a subdeck's cards count
 * for its parent.
 */
import { expect, it } from "vitest";
import { openTestDecks } from "../openTestDecks";
import { deckCardCountProvider } from "./deckCardCountProvider";

it("counts the matching cards of every deck with its subdecks", async () => {
  const { createDeck, addCards, waitForData } = await openTestDecks();
  const [french, verbs] = [await createDeck("French"), await createDeck("French::Verbs")];
  await addCards(french, 2, { fields: ["École", "school"] });
  await addCards(verbs, 3, { fields: ["aller", "to GO"], type: 2 });
  // Without search or type, French has its own 2 cards plus the 3 of its subdeck, so 5.
  const cases: [searchText: string, cardType: number | undefined, all: number, verbs: number][] = [
    ["", undefined, 5, 3],
    ["", 0, 2, 0],
    ["École", undefined, 2, 0],
    ["SCHOOL", undefined, 2, 0],
    ["go", 2, 3, 3],
    ["go", 1, 0, 0],
  ];
  for (const [searchText, cardType, all, below] of cases) {
    const counts = await waitForData(deckCardCountProvider({ searchText, cardType }));
    // A deck without matches may be absent from the map, which counts as 0.
    expect([searchText, counts.get("French") ?? 0, counts.get("French::Verbs") ?? 0]).toEqual([
      searchText,
      all,
      below,
    ]);
  }
});
