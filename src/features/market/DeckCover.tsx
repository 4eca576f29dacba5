import { useState } from "react";
import CardsIcon from "~icons/material-symbols/style-rounded";
import type { MarketDeckId } from "../../core/net/contract/market";
import { classes } from "../../core/ui/classes";
import type { MarketDeck } from "./MarketDeck";

const colours = ["#2563eb, #4338ca", "#7c3aed, #4f46e5", "#059669, #0f766e", "#ea580c, #dc2626"];

/** A deck always has the same colours. */
const coloursOf = (id: MarketDeckId) =>
  colours[
    [...String(id)].reduce((sum, letter) => (sum * 31 + letter.charCodeAt(0)) % 9973, 7) % colours.length
  ];

/** The first match with the badge's text counts. Other badges have the app's own colour. */
const badgeColours: readonly (readonly [RegExp, string])[] = [
  [/[热爆推必]|hot/i, "#c2410c"],
  [/[免赠]|free/i, "#047857"],
  [/[官精专]/, "#1d4ed8"],
  [/新|new/i, "#6d28d9"],
];

interface DeckCoverProps {
  deck: MarketDeck;
  /** Shown in the corner. */
  badge?: string;
  className: string;
}

/** A deck's picture, or a coloured tile if it has none. Its space is reserved while the picture loads. */
export function DeckCover({ deck, badge, className }: DeckCoverProps) {
  const [hasFailed, setFailed] = useState(false);
  const badgeColour = badgeColours.find(([words]) => words.test(badge ?? ""))?.[1];
  return (
    <span
      className={classes("relative flex items-center justify-center overflow-hidden text-white", className)}
      style={{ backgroundImage: `linear-gradient(to bottom right, ${coloursOf(deck.id)})` }}
    >
      {deck.imageUrl && !hasFailed ? (
        <img
          src={deck.imageUrl}
          alt=""
          loading="lazy"
          onError={() => setFailed(true)}
          className="absolute inset-0 size-full object-cover"
        />
      ) : (
        <CardsIcon className="text-3xl opacity-80" />
      )}
      {/* On small covers, the badge is at the bottom, since a rank is at the top. */}
      {badge && (
        <span
          className="absolute top-1 right-1 @max-[17rem]:top-auto @max-[17rem]:bottom-1 max-w-[calc(100%-0.5rem)] truncate rounded-full bg-brand-soft px-1.5 font-bold text-[0.6875rem] text-brand leading-4"
          style={badgeColour ? { backgroundColor: badgeColour, color: "white" } : undefined}
        >
          {badge}
        </span>
      )}
    </span>
  );
}
