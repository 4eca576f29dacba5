import { memo } from "react";
import type { AnkiDeck } from "../../core/db/AnkiDeck";
import type { AnkiDeckNode } from "../../core/db/buildDeckTree";
import { deckDisplayName } from "../../core/text/deckNames";
import { classes } from "../../core/ui/classes";
import { useText } from "../../core/ui/useText";
import { Card } from "../../core/ui/widgets/Card";
import { Chip } from "../../core/ui/widgets/Chip";
import type { DeckDue } from "../schedule/deckDue";
import { deckKind } from "./deckKind";
import { texts } from "./texts";

const accents = [
  "bg-brand-soft text-brand",
  "bg-teal-soft text-teal",
  "bg-warning-soft text-warning",
  "bg-success-soft text-success",
];

interface DeckGridTileProps {
  node: AnkiDeckNode;
  stats: DeckDue;
  /** In the list; it chooses the colour. */
  position: number;
  onOpen: (deck: AnkiDeck) => void;
}

export const DeckGridTile = memo(function DeckGridTile(props: DeckGridTileProps) {
  const { node, stats, position, onOpen } = props;
  const { deck } = node;
  const say = useText();
  return (
    <Card onClick={() => onOpen(deck)} className="flex h-full min-h-46 flex-col">
      <span
        aria-hidden
        className={classes(
          "flex size-14 items-center justify-center rounded-2xl text-[2rem]",
          accents[position % accents.length],
        )}
      >
        {deckKind(deck).icon}
      </span>
      <span className="mt-auto line-clamp-2 font-bold text-base">{say(deckDisplayName(deck))}</span>
      <span className="mt-1 flex flex-wrap items-center justify-between gap-x-2 gap-y-1 text-muted text-sm">
        {say(texts.cards(stats.total))}
        {stats.available.review > 0 && <Chip tone="brand">{say(texts.due(stats.available.review))}</Chip>}
      </span>
    </Card>
  );
});
