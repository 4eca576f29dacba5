import ChevronIcon from "~icons/material-symbols/keyboard-arrow-down-rounded";
import type { AnkiDeckNode } from "../../core/db/buildDeckTree";
import { deckDisplayName } from "../../core/text/deckNames";
import { classes } from "../../core/ui/classes";
import { useText } from "../../core/ui/useText";
import { Chip } from "../../core/ui/widgets/Chip";
import { IconButton } from "../../core/ui/widgets/IconButton";
import type { DeckDue } from "../schedule/deckDue";
import { texts } from "./texts";

interface SubdeckRowProps {
  node: AnkiDeckNode;
  stats: DeckDue;
  /** 1 for direct subdecks of a top-level deck. */
  depth: number;
  onOpen: () => void;
  /** Called on a long press. */
  onMore: () => void;
  isExpanded: boolean;
  /** `undefined` if the subdecks cannot be shown or hidden, as during a search. */
  onToggle?: () => void;
}

/** A subdeck with its due cards. */
export function SubdeckRow({
  node,
  stats: { available },
  depth,
  onOpen,
  onMore,
  isExpanded,
  onToggle,
}: SubdeckRowProps) {
  const say = useText();
  const name = say(deckDisplayName(node.deck));
  return (
    <div
      className="flex min-h-12 items-center rounded-2xl border border-line/60 bg-surface"
      style={{ marginLeft: `${depth}rem` }}
    >
      <button
        type="button"
        onClick={onOpen}
        // Browsers report a long press as `contextmenu`.
        onContextMenu={(event) => {
          event.preventDefault();
          onMore();
        }}
        className="flex min-h-12 min-w-0 flex-1 flex-wrap items-center gap-x-2 gap-y-1 rounded-2xl py-2 pr-3 pl-4 text-left transition-colors active:bg-raised/60"
      >
        <span className="line-clamp-2 flex-1 basis-28 font-semibold text-base">{name}</span>
        <span className="flex gap-2">
          {available.review > 0 && <Chip tone="brand">{say(texts.due(available.review))}</Chip>}
          {available.new > 0 && <Chip>{say(texts.newCards(available.new))}</Chip>}
        </span>
      </button>
      {onToggle && node.children.length > 0 && (
        <IconButton
          icon={<ChevronIcon className={classes("transition-transform", isExpanded && "rotate-180")} />}
          label={say((isExpanded ? texts.hideSubdecks : texts.showSubdecks)(name))}
          aria-expanded={isExpanded}
          onClick={onToggle}
          className="text-muted"
        />
      )}
    </div>
  );
}
