import TextIcon from "~icons/material-symbols/article-outline-rounded";
import SparkleIcon from "~icons/material-symbols/auto-awesome-outline-rounded";
import { aiPrices } from "../../../core/net/contract/prices";
import { useSetAtom } from "../../../core/state/atom";
import { classes } from "../../../core/ui/classes";
import type { Navigator } from "../../../core/ui/navigator/Navigator";
import { useNavigator } from "../../../core/ui/navigator/navigatorProvider";
import { useText } from "../../../core/ui/useText";
import { Button, Spinner } from "../../../core/ui/widgets/Button";
import { Chip } from "../../../core/ui/widgets/Chip";
import { Sheet } from "../../../core/ui/widgets/Sheet";
import { Tick } from "../../../core/ui/widgets/Tick";
import { VirtualList } from "../../../core/ui/widgets/VirtualList";
import { GemPrice } from "../GemPrice";
import { changeDocument } from "./documentProvider";
import {
  type DocumentChunk,
  isTicked,
  type LearnerDocument,
  tickedChunks,
  withTicks,
} from "./LearnerDocument";
import { texts } from "./texts";

export interface ChunkListProps {
  document: LearnerDocument;
  /** The ids of chunks that cards are being made from. */
  activeChunkIds: readonly number[];
  /** Cards are being made, from these chunks or other text. */
  isBusy: boolean;
  onMakeCards: (chunk: DocumentChunk) => void;
}

/** Lists the chunks of a document, to select those that cards are made from. */
export function ChunkList({ document, activeChunkIds, isBusy, onMakeCards }: ChunkListProps) {
  const say = useText();
  const change = useSetAtom(changeDocument);
  const { chunks } = document;
  const ticked = tickedChunks(document);
  const hasAll = ticked.length === chunks.length;
  const words = ticked.reduce((sum, { word_count }) => sum + word_count, 0);
  const pruned = chunks.filter(({ is_pruned }) => is_pruned).length;
  const details = [
    ...(words > 0 ? [texts.aboutWords(words)] : []),
    ...(pruned > 0 ? [texts.pruned(pruned)] : []),
  ];
  return (
    <>
      <div className="sticky top-0 z-10 -my-1 flex items-center bg-page">
        <span className="flex-1 px-1 text-muted text-xs">
          <span className="block font-semibold text-sm">
            {say(texts.selected({ ticked: ticked.length, total: chunks.length }))}
          </span>
          {details.map(say).join(" · ")}
        </span>
        <Button
          kind="quiet"
          className="px-3 text-brand"
          onClick={() => change((now) => withTicks(now, now.chunks, !hasAll))}
        >
          {say(hasAll ? texts.deselectAll : texts.selectAll)}
        </Button>
      </div>
      <VirtualList items={chunks} keyOf={({ id }) => id} estimatedHeight={136}>
        {(chunk) => {
          const isOn = isTicked(document, chunk);
          return (
            <ChunkTile
              chunk={chunk}
              isTicked={isOn}
              isUsed={document.used.has(chunk.id)}
              isMaking={activeChunkIds.includes(chunk.id)}
              isBusy={isBusy}
              onToggle={() => change((now) => withTicks(now, [chunk], !isOn))}
              onMakeCards={() => onMakeCards(chunk)}
            />
          );
        }}
      </VirtualList>
    </>
  );
}

interface ChunkTileProps {
  chunk: DocumentChunk;
  isTicked: boolean;
  isUsed: boolean;
  isMaking: boolean;
  isBusy: boolean;
  onToggle: () => void;
  onMakeCards: () => void;
}

function ChunkTile({ chunk, isTicked, isUsed, isMaking, isBusy, onToggle, onMakeCards }: ChunkTileProps) {
  const say = useText();
  const navigator = useNavigator();
  const {
    title,
    index,
    content,
    is_pruned,
    prune_reason,
    page_start: from,
    page_end: to,
    word_count,
  } = chunk;
  const name = title || say(texts.untitled(index + 1));
  return (
    <article
      className={classes(
        "relative rounded-[1.25rem] border bg-surface p-3 transition duration-200",
        isTicked ? "border-brand/60" : "border-line/60",
        is_pruned && !isTicked && "opacity-65",
      )}
    >
      <button
        type="button"
        role="checkbox"
        aria-checked={isTicked}
        aria-label={name}
        onClick={onToggle}
        className="absolute inset-0 rounded-[1.25rem]"
      />
      <div className="pointer-events-none relative flex gap-2.5">
        <Tick isOn={isTicked} />
        <div className="min-w-0 flex-1">
          <p className="truncate font-semibold text-sm">{name}</p>
          <p className="mt-1 flex flex-wrap gap-1">
            {is_pruned && <Chip tone="warning">{prune_reason || say(texts.skipped)}</Chip>}
            {isUsed && <Chip tone="success">{say(texts.used)}</Chip>}
            {from > 0 && <Chip>{from < to ? `P.${from}-${to}` : `P.${from}`}</Chip>}
            {word_count > 0 && <Chip>{say(texts.words(word_count))}</Chip>}
          </p>
          <p className="wrap-anywhere mt-1.5 line-clamp-2 text-muted text-xs">{content}</p>
          <div className="pointer-events-auto -mb-2 flex justify-end">
            <Button
              kind="quiet"
              className="px-2.5 text-xs"
              icon={<TextIcon className="text-base" />}
              onClick={() => showChunkText(navigator, chunk, name)}
            >
              {say(texts.wholeText)}
            </Button>
            <Button
              kind="quiet"
              className="px-2.5 text-brand text-xs"
              icon={isMaking ? <Spinner /> : <SparkleIcon className="text-base" />}
              disabled={isBusy}
              onClick={onMakeCards}
            >
              {say(isMaking ? texts.making : texts.makeCards)}
              {!isMaking && <GemPrice gems={aiPrices.cards} />}
            </Button>
          </div>
        </div>
      </div>
    </article>
  );
}

const showChunkText = (navigator: Navigator, chunk: DocumentChunk, title: string) =>
  navigator.showSheet(() => <ChunkText chunk={chunk} title={title} />);

function ChunkText({
  chunk: { chapter_breadcrumb, content },
  title,
}: {
  chunk: DocumentChunk;
  title: string;
}) {
  const say = useText();
  return (
    <Sheet title={title}>
      {chapter_breadcrumb && chapter_breadcrumb !== title && (
        <p className="-mt-1 mb-3 px-1 text-brand text-xs">{chapter_breadcrumb}</p>
      )}
      <p data-selectable className="wrap-anywhere whitespace-pre-wrap px-1 pb-4 text-sm leading-relaxed">
        {content || say(texts.noText)}
      </p>
    </Sheet>
  );
}
