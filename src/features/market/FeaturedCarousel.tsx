import { type UIEvent, useState } from "react";
import { classes } from "../../core/ui/classes";
import { FeaturedDeckCard } from "./FeaturedDeckCard";
import type { MarketDeck } from "./MarketDeck";

/** A carousel of large decks, with a dot for each. */
export function FeaturedCarousel({ decks }: { decks: readonly MarketDeck[] }) {
  const [current, setCurrent] = useState(0);
  const follow = ({ currentTarget: { scrollLeft, scrollWidth, clientWidth } }: UIEvent) =>
    // Uses the scrolled share, since the last decks never reach the left edge on wide screens.
    setCurrent(Math.round((scrollLeft / Math.max(scrollWidth - clientWidth, 1)) * (decks.length - 1)));
  return (
    <div>
      <ul
        onScroll={follow}
        className="-mx-4 flex snap-x snap-mandatory scroll-px-4 gap-3 overflow-x-auto px-4 pb-1 [scrollbar-width:none]"
      >
        {decks.map((deck, index) => (
          <li key={deck.id} className="w-[min(100%,22rem)] shrink-0 snap-start">
            <FeaturedDeckCard deck={deck} position={index} />
          </li>
        ))}
      </ul>
      {decks.length > 1 && (
        <p aria-hidden className="mt-1.5 flex justify-center gap-1">
          {decks.map(({ id }, index) => (
            <span
              key={id}
              className={classes(
                "h-1 rounded-full transition-all duration-250",
                index === current ? "w-3 bg-brand" : "w-1 bg-muted/40",
              )}
            />
          ))}
        </p>
      )}
    </div>
  );
}
