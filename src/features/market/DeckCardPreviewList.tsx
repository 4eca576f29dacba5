import CardsIcon from "~icons/material-symbols/style-outline-rounded";
import { useAtomValue } from "../../core/state/atom";
import { useNavigator } from "../../core/ui/navigator/navigatorProvider";
import { useText } from "../../core/ui/useText";
import { Chip } from "../../core/ui/widgets/Chip";
import { EmptyState } from "../../core/ui/widgets/EmptyState";
import { PagedListView } from "../../core/ui/widgets/PagedListView";
import { buildCardContentSummary } from "../browser/cards/buildCardContentSummary";
import { FirstTags } from "../browser/cards/NoteTags";
import { spokenText, summaryTitle } from "../browser/cards/summaryTitle";
import { SelectableRow } from "../browser/list/SelectableRow";
import { presetOfNotetype } from "../notetypes/cardTypePresetFor";
import { ClozeLine } from "../render/view/native/ClozeLine";
import { cardPreviewPage } from "../study/pages";
import type { MarketDeck } from "./MarketDeck";
import { marketDeckPreview } from "./previewCards";
import { texts } from "./texts";

/** Some of the deck's cards as plain text. A tap opens them to try. */
export function DeckCardPreviewList({ deck }: { deck: MarketDeck }) {
  const say = useText();
  const navigator = useNavigator();
  const preview = marketDeckPreview(deck.id);
  const { data } = useAtomValue(preview.list);
  const items = data?.items ?? [];
  return (
    <PagedListView
      list={preview}
      estimatedHeight={94}
      empty={<EmptyState icon={<CardsIcon />} title={say(texts.noPreview)} />}
    >
      {(item) => {
        const summary = buildCardContentSummary(item);
        const back = say(summary.back);
        const front = say(summaryTitle(summary));
        return (
          <SelectableRow
            isSelecting={false}
            isSelected={false}
            label={spokenText(front)}
            onTap={() =>
              navigator.push(cardPreviewPage, {
                title: deck.name,
                items,
                startIndex: items.indexOf(item),
              })
            }
            onLongPress={() => {}}
            className="wrap-anywhere px-4 py-3"
          >
            <span aria-hidden className="line-clamp-2 font-semibold text-sm">
              <ClozeLine text={front} />
            </span>
            {back && (
              <span className="mt-0.5 line-clamp-1 text-muted text-xs">
                <ClozeLine text={back} />
              </span>
            )}
            <span className="mt-1.5 flex flex-wrap gap-1">
              <Chip>{say(presetOfNotetype(item.notetype).title)}</Chip>
              <FirstTags tags={item.note.tags} />
            </span>
          </SelectableRow>
        );
      }}
    </PagedListView>
  );
}
