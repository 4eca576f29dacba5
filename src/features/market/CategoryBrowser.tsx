import { useRef } from "react";
import { useAtom } from "../../core/state/atom";
import { classes } from "../../core/ui/classes";
import { useRetryOnReturn } from "../../core/ui/useRetryOnReturn";
import { useText } from "../../core/ui/useText";
import { ChoiceChip } from "../../core/ui/widgets/Chip";
import { ErrorView } from "../../core/ui/widgets/ErrorView";
import { Skeleton } from "../../core/ui/widgets/Skeleton";
import { MarketDeckList } from "./MarketDeckList";
import {
  allCategories,
  categoryFilter,
  decksOfCategory,
  type MarketCategory,
  marketCategories,
} from "./marketLists";
import { texts } from "./texts";
import { useRetryWithDecks } from "./useRetryWithDecks";

const sorts = [
  { sort: "hot", label: texts.popular },
  { sort: "rating", label: texts.rating },
  { sort: "latest", label: texts.publishDate },
] as const;

/** Top-level categories at the left, subcategories and decks at the right. Only the decks scroll away. */
export function CategoryBrowser() {
  const say = useText();
  const [{ data: categories, error }, retry] = useAtom(marketCategories);
  useRetryOnReturn(error !== undefined, retry);
  const hasDecks = useRetryWithDecks(marketCategories, decksOfCategory.list);
  const [filter, setFilter] = useAtom(categoryFilter);
  const start = useRef<HTMLDivElement>(null);
  const show = (change: Partial<typeof filter>) => {
    setFilter({ ...filter, ...change });
    // Scrolls to the first deck of the new list.
    if (start.current!.getBoundingClientRect().top < 0) start.current!.scrollIntoView();
  };
  const choose = (categoryId: string) => show({ categoryId });
  const all: MarketCategory = { id: allCategories, name: say(texts.all), emoji: "🗂️" };
  const chosen = categories?.find(({ id }) => id === filter.categoryId);
  const top = chosen?.parentId ?? chosen?.id ?? allCategories;
  const parent = categories?.find(({ id }) => id === top);
  const children = categories?.filter(({ parentId }) => parentId === top) ?? [];
  return (
    <div ref={start} className="-ml-4 flex gap-3">
      <div className="w-21 shrink-0 border-line/60 border-r">
        <nav
          aria-label={say(texts.category)}
          className="sticky top-0 flex max-h-[calc(100dvh-6rem)] flex-col overflow-y-auto [scrollbar-width:none]"
        >
          {[all, ...(categories ?? []).filter(({ parentId }) => !parentId)].map(({ id, name, emoji }) => (
            <button
              key={id}
              type="button"
              aria-pressed={id === top}
              onClick={() => choose(id)}
              className={classes(
                "relative flex min-h-16 flex-col items-center justify-center gap-0.5 px-1 py-2 text-center text-xs transition-colors",
                id === top
                  ? "bg-surface font-bold text-ink before:absolute before:inset-y-3 before:left-0 before:w-1 before:rounded-r before:bg-brand"
                  : "text-muted",
              )}
            >
              <span aria-hidden className="text-xl">
                {emoji}
              </span>
              {name}
            </button>
          ))}
          {!categories && error === undefined && <Skeleton className="mx-2 mt-2 h-40" />}
        </nav>
      </div>
      <div className="min-w-0 flex-1">
        {error !== undefined && hasDecks && <ErrorView error={error} onRetry={retry} />}
        {categories && !parent && <p className="pt-1 text-muted text-xs">{say(texts.chooseCategory)}</p>}
        <div className="sticky top-0 z-10 flex flex-col gap-2 bg-page pt-1 pb-2">
          {parent && (
            <div className="flex gap-2 overflow-x-auto py-1 [scrollbar-width:none]">
              {[{ ...parent, name: say(texts.allOf(parent.name)) }, ...children].map(({ id, name }) => (
                <ChoiceChip key={id} selected={id === filter.categoryId} onTap={() => choose(id)}>
                  {name}
                </ChoiceChip>
              ))}
            </div>
          )}
          <div className="flex flex-wrap justify-end gap-x-3 text-xs">
            {sorts.map(({ sort, label }) => (
              <button
                key={sort}
                type="button"
                aria-pressed={filter.sort === sort}
                onClick={() => show({ sort })}
                className="relative py-1 text-muted after:absolute after:-inset-x-1.5 after:-inset-y-2 aria-pressed:font-bold aria-pressed:text-brand"
              >
                {say(label)}
              </button>
            ))}
          </div>
        </div>
        <MarketDeckList list={decksOfCategory} />
      </div>
    </div>
  );
}
