import ForwardIcon from "~icons/material-symbols/chevron-right-rounded";
import { useNavigator } from "../../core/ui/navigator/navigatorProvider";
import { useText } from "../../core/ui/useText";
import { DeckCover } from "./DeckCover";
import type { MarketDeck } from "./MarketDeck";
import { deckDetailPage } from "./pages";
import { texts } from "./texts";

/** Background colours for the light and the dark theme. */
const palettes = [
  { light: "#ebf4ff, #dbeafe", dark: "#1e293b, #1e3a8a", strong: "#2563eb" },
  { light: "#f3e8ff, #ede9fe", dark: "#2e384d, #4c1d95", strong: "#7c3aed" },
  { light: "#ecfdf5, #d1fae5", dark: "#14532d, #064e3b", strong: "#047857" },
  { light: "#fff7ed, #ffedd5", dark: "#78350f, #451a03", strong: "#c2410c" },
] as const;

export function FeaturedDeckCard({ deck, position }: { deck: MarketDeck; position: number }) {
  const say = useText();
  const navigator = useNavigator();
  const { light, dark, strong } = palettes[position % palettes.length]!;
  const [from, to] = light.split(", ").map((day, index) => `light-dark(${day}, ${dark.split(", ")[index]})`);
  return (
    <button
      type="button"
      onClick={() => navigator.push(deckDetailPage, { deckId: deck.id, deck })}
      className="@container flex h-38 w-full items-center gap-3 overflow-hidden rounded-[1.25rem] border border-line/60 p-4 text-left shadow-card transition duration-150 active:scale-98"
      style={{ backgroundImage: `linear-gradient(to bottom right, ${from}, ${to})` }}
    >
      <span className="flex h-full min-w-0 flex-1 flex-col">
        <span className="line-clamp-2 font-bold text-base leading-snug">{deck.name}</span>
        <span className="mt-1 line-clamp-2 text-ink/75 text-xs">
          {deck.description.trim() || say(texts.curatedCards(deck.cardCount))}
        </span>
        <span
          className="mt-auto flex w-fit items-center whitespace-nowrap rounded-full py-1 pr-1.5 pl-3 font-bold text-white text-xs"
          style={{ backgroundColor: strong }}
        >
          {say(texts.startLearning)}
          <ForwardIcon className="text-base" />
        </span>
      </span>
      <DeckCover
        deck={deck}
        badge={deck.badge}
        className="size-24 shrink-0 rounded-2xl @max-[15rem]:size-16"
      />
    </button>
  );
}
