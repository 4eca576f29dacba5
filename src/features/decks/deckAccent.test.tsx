import { renderToStaticMarkup } from "react-dom/server";
import { expect, it, vi } from "vitest";
import type { DeckId } from "../../core/db/ids";
import { ContainerProvider } from "../../core/state/atom";
import { DeckFace } from "./deckAccent";
import { deckListProvider } from "./deckListProvider";
import { openTestDecks } from "./openTestDecks";

it("shows subdecks with the icon of their top-level deck, and has an icon for a missing parent", async () => {
  const { app, createDeck, deleteDeckRow } = await openTestDecks();
  await createDeck("Art");
  const verbs = await createDeck("French::Verbs");
  await createDeck("German::Nouns");
  await deleteDeckRow("German");
  const stop = app.sub(deckListProvider, () => {});
  await vi.waitUntil(() => app.get(deckListProvider).hasLoaded);
  const faceOf = (id: DeckId) =>
    renderToStaticMarkup(
      <ContainerProvider store={app}>
        <DeckFace id={id} className="" />
      </ContainerProvider>,
    );
  const { roots } = app.get(deckListProvider);
  const french = roots.find(({ deck }) => deck.name === "French")!.deck.id;
  const german = roots.find(({ deck }) => deck.name === "German")!.deck.id;
  expect(faceOf(verbs)).toBe(faceOf(french));
  expect(faceOf(german)).toContain("<svg");
  stop();
});
