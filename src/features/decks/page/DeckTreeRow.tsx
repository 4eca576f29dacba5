import { type ReactNode, useEffect, useRef, useState } from "react";
import ChevronIcon from "~icons/material-symbols/chevron-right-rounded";
import MoreIcon from "~icons/material-symbols/more-vert";
import type { AnkiDeck } from "../../../core/db/AnkiDeck";
import type { AnkiDeckNode } from "../../../core/db/buildDeckTree";
import { deckDisplayName } from "../../../core/text/deckNames";
import { classes } from "../../../core/ui/classes";
import { scrollerOf } from "../../../core/ui/scrollerOf";
import { useText } from "../../../core/ui/useText";
import { Chip } from "../../../core/ui/widgets/Chip";
import { IconButton } from "../../../core/ui/widgets/IconButton";
import type { CardQuery } from "../../browser/findCards";
import { texts } from "../texts";
import { useCardCounts } from "./useCardCounts";

interface DeckTreeRowProps {
  node: AnkiDeckNode;
  /** 0 for the deck at the top of the tree. */
  depth?: number;
  /** Each heading shows how many cards match it. */
  filter: CardQuery;
  /** Opens the menu of a deck. */
  onMore: (deck: AnkiDeck) => void;
  /** Renders the deck's own cards, without those of its subdecks. */
  cardsOf: (deck: AnkiDeck) => ReactNode;
}

/** A deck that unfolds its subdecks and its own cards. */
export function DeckTreeRow({ node, depth = 0, filter, onMore, cardsOf }: DeckTreeRowProps) {
  const say = useText();
  const counts = useCardCounts(filter);
  const [isExpanded, setExpanded] = useState(true);
  const { deck, children } = node;
  const name = say(depth === 0 ? texts.all : deckDisplayName(deck));
  return (
    <section aria-label={name} className={classes(depth > 0 && "ml-3")}>
      <div className="flex items-center">
        <button
          type="button"
          aria-expanded={isExpanded}
          onClick={() => setExpanded(!isExpanded)}
          // Browsers report a long press as `contextmenu`.
          onContextMenu={(event) => {
            event.preventDefault();
            onMore(deck);
          }}
          className="flex min-h-12 min-w-0 flex-1 items-center gap-1.5 text-left"
        >
          <ChevronIcon
            className={classes(
              "shrink-0 text-muted text-xl transition-transform duration-200",
              isExpanded && "rotate-90",
            )}
          />
          <span className="line-clamp-2 min-w-0 font-bold text-base">{name}</span>
          <span className="shrink-0">
            <Chip>{counts?.get(deck.name) ?? 0}</Chip>
          </span>
        </button>
        <IconButton
          icon={<MoreIcon />}
          label={say(texts.moreFor(name))}
          onClick={() => onMore(deck)}
          className="text-muted"
        />
      </div>
      {isExpanded && (
        <>
          {children.map((child) => (
            <DeckTreeRow
              key={child.deck.name}
              node={child}
              depth={depth + 1}
              filter={filter}
              onMore={onMore}
              cardsOf={cardsOf}
            />
          ))}
          <WhenNear>{() => cardsOf(deck)}</WhenNear>
        </>
      )}
    </section>
  );
}

/** Renders its children once it is near the screen. Otherwise, a hundred subdecks would load at once. */
function WhenNear({ children }: { children: () => ReactNode }) {
  const place = useRef<HTMLDivElement>(null);
  const [isNear, setNear] = useState(false);
  useEffect(() => {
    if (isNear || !place.current) return;
    const observer = new IntersectionObserver(
      ([entry]) => entry?.isIntersecting && setNear(true),
      // The page scrolls within an element. Without it as `root`, the margin would have no effect.
      { rootMargin: "400px", root: scrollerOf(place.current) },
    );
    observer.observe(place.current);
    return () => observer.disconnect();
  }, [isNear]);
  return isNear ? children() : <div ref={place} className="min-h-24" />;
}
