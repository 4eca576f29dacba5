/*
 * Compares the market's list, which fetches its decks through a client, with twelve of the same
 * tiles rendered directly. The client answers from memory, so no network time is included. Both
 * sides go through show, which mounts the content in a box of phone size, waits for enough buttons
 * and removes it again.
 */
import type { ReactNode } from "react";
import { createRoot } from "react-dom/client";
import * as v from "valibot";
import type { ApiClient } from "../src/core/net/ApiClient";
import { apiClientProvider } from "../src/core/net/apiClientProvider";
import { marketDeck } from "../src/core/net/contract/market";
import { ContainerProvider } from "../src/core/state/atom";
import { createContainer } from "../src/core/state/createContainer";
import { preferenceStoreProvider } from "../src/core/state/services";
import { readMarketDeck } from "../src/features/market/MarketDeck";
import { MarketDeckList } from "../src/features/market/MarketDeckList";
import { MarketDeckTile } from "../src/features/market/MarketDeckTile";
import { marketDecks } from "../src/features/market/marketLists";
import { memoryPreferenceStore } from "../src/platform/PreferenceStore";
import type { PageBench } from "./bench";

const answer = Array.from({ length: 20 }, (_, index) => ({
  id: index + 1,
  name: `五十音 · Hiragana ${index}`,
  description: "46 个平假名，每个配一个常用词。",
  card_count: 46,
  study_count: index * 1000,
  publisher_name: "Ms. Lin",
}));
/**
 * Whatever is asked, the answer is the same 20 decks. They are parsed on each call, so the app
 * side pays for the validation. Only `call` exists on this object.
 */
const client = {
  call: async () => answer.map((deck) => v.parse(marketDeck, deck)),
} as unknown as ApiClient;

/**
 * Shared by all runs, so the styles are fetched once for the page.
 */
let styles: Promise<unknown> | undefined;

/**
 * Loads the styles of the built app from the same server. Without them, the rows would not have the heights
 * that the list expects.
 */
async function loadStyles() {
  const app = new DOMParser().parseFromString(await (await fetch("/")).text(), "text/html");
  const sheets = [...app.querySelectorAll<HTMLLinkElement>("link[rel=stylesheet]")];
  await Promise.all(
    sheets.map(async (sheet) => {
      // The elements are added before the first await, so they keep the order of the links
      // whichever download finishes first. That order decides which rule wins.
      const own = document.head.appendChild(document.createElement("style"));
      own.textContent = await (await fetch(sheet.getAttribute("href")!)).text();
    }),
  );
}

/** Returns the time from an empty page to the visible rows. */
async function show(content: ReactNode, rows: number): Promise<number> {
  styles ??= loadStyles();
  await styles;
  const place = document.body.appendChild(document.createElement("div"));
  place.style.cssText = "width: 360px; height: 800px; overflow-y: auto";
  // A new container for each run, so that nothing held in it carries over to the next.
  const container = createContainer([
    preferenceStoreProvider.provide(memoryPreferenceStore()),
    apiClientProvider.provide(client),
  ]);
  const root = createRoot(place);
  const start = performance.now();
  root.render(<ContainerProvider store={container}>{content}</ContainerProvider>);
  // A row is counted by its button. The content must bring at least this many, or the loop never
  // ends. The timeout gives React a chance to render between two checks.
  while (place.querySelectorAll("button").length < rows) await new Promise((resolve) => setTimeout(resolve));
  // Forces the layout, so that its cost falls within the measured time.
  place.getBoundingClientRect();
  const time = performance.now() - start;
  root.unmount();
  place.remove();
  return time;
}

/** The rows that fit on the screen, and four more. */
const shownRows = 12;
/**
 * Parsed and converted once when the module loads, so the floor only pays for rendering.
 */
const shown = answer.slice(0, shownRows).map((deck) => readMarketDeck(v.parse(marketDeck, deck)));

export const marketBenches: readonly PageBench[] = [
  {
    name: "market: a page of its list, compared with the same rows alone",
    app: () => show(<MarketDeckList list={marketDecks} />, shownRows),
    floor: () =>
      show(
        shown.map((deck) => <MarketDeckTile key={deck.id} deck={deck} />),
        shownRows,
      ),
    rounds: 21,
  },
];
