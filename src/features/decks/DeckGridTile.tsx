import { memo } from "react";
import type { AnkiDeck } from "../../core/db/AnkiDeck";
import type { AnkiDeckNode } from "../../core/db/buildDeckTree";
import { deckDisplayName } from "../../core/text/deckNames";
import { useText } from "../../core/ui/useText";
import { Card } from "../../core/ui/widgets/Card";
import { Chip } from "../../core/ui/widgets/Chip";
import type { DeckDue } from "../schedule/deckDue";
import { DeckFace } from "./deckAccent";
import { texts } from "./texts";

interface DeckGridTileProps {
  node: AnkiDeckNode;
  stats: DeckDue;
  onOpen: (deck: AnkiDeck) => void;
}

export const DeckGridTile = memo(function DeckGridTile(props: DeckGridTileProps) {
  const { node, stats, onOpen } = props;
  const { deck } = node;
  const say = useText();
  return (
    <Card onClick={() => onOpen(deck)} className="flex h-full min-h-36 flex-col">
      <DeckFace id={deck.id} className="mb-2.5 size-12 rounded-2xl text-[1.75rem]" />
      <span className="mt-auto line-clamp-2 font-bold text-base">{say(deckDisplayName(deck))}</span>
      <span className="mt-1 flex flex-wrap items-center justify-between gap-x-2 gap-y-1 text-muted text-sm">
        {say(texts.cards(stats.total))}
        {stats.available.review > 0 && <Chip tone="brand">{say(texts.due(stats.available.review))}</Chip>}
      </span>
    </Card>
  );
});
