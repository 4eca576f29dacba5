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
const client = {
  call: async () => answer.map((deck) => v.parse(marketDeck, deck)),
} as unknown as ApiClient;

let styles: Promise<unknown> | undefined;

/** Those of the built app, which lies beside this page: without them, rows have other heights than the list expects. */
async function wearStyles() {
  const app = new DOMParser().parseFromString(await (await fetch("/")).text(), "text/html");
  const sheets = [...app.querySelectorAll<HTMLLinkElement>("link[rel=stylesheet]")];
  await Promise.all(
    sheets.map(async (sheet) => {
      const own = document.head.appendChild(document.createElement("style"));
      own.textContent = await (await fetch(sheet.getAttribute("href")!)).text();
    }),
  );
}

/** From nothing to the rows on the page. */
async function show(content: ReactNode, rows: number): Promise<number> {
  styles ??= wearStyles();
  await styles;
  const place = document.body.appendChild(document.createElement("div"));
  place.style.cssText = "width: 360px; height: 800px; overflow-y: auto";
  const container = createContainer([
    preferenceStoreProvider.provide(memoryPreferenceStore()),
    apiClientProvider.provide(client),
  ]);
  const root = createRoot(place);
  const start = performance.now();
  root.render(<ContainerProvider store={container}>{content}</ContainerProvider>);
  while (place.querySelectorAll("button").length < rows) await new Promise((resolve) => setTimeout(resolve));
  place.getBoundingClientRect();
  const time = performance.now() - start;
  root.unmount();
  place.remove();
  return time;
}

/** What fits, and four beyond the edge. */
const shownRows = 12;
const shown = answer.slice(0, shownRows).map((deck) => readMarketDeck(v.parse(marketDeck, deck)));

export const marketBenches: readonly PageBench[] = [
  {
    name: "market: a page of its list, next to the same rows alone",
    app: () => show(<MarketDeckList list={marketDecks} />, shownRows),
    floor: () =>
      show(
        shown.map((deck) => <MarketDeckTile key={deck.id} deck={deck} />),
        shownRows,
      ),
    rounds: 21,
  },
];
