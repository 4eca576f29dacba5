import { useState } from "react";
import AddIcon from "~icons/material-symbols/add-rounded";
import TemplatesIcon from "~icons/material-symbols/dashboard-customize-outline-rounded";
import type { NotetypeId } from "../../core/db/ids";
import { type AnkiNotetype, type AnkiTemplate, StockKind } from "../../core/db/notetypes/AnkiNotetype";
import { notetypeListProvider } from "../../core/db/notetypes/notetypeListProvider";
import { useSetAtom } from "../../core/state/atom";
import type { Text } from "../../core/text/Text";
import { useNavigator } from "../../core/ui/navigator/navigatorProvider";
import { Page } from "../../core/ui/navigator/Page";
import { useText } from "../../core/ui/useText";
import { Button } from "../../core/ui/widgets/Button";
import { EmptyState } from "../../core/ui/widgets/EmptyState";
import { LoadedView } from "../../core/ui/widgets/LoadedView";
import { VirtualList } from "../../core/ui/widgets/VirtualList";
import { useListSearch } from "../browser/list/useListSearch";
import { cardTypePresetFor } from "../notetypes/cardTypePresetFor";
import { isFromSource, NotetypeFilters, noNotetypeFilter } from "../notetypes/NotetypeFilters";
import { isInCategory } from "../notetypes/notetypeCategories";
import { notetypeDisplayName, templateDisplayName } from "../notetypes/notetypeDisplayName";
import { templateDetailPage } from "../notetypes/pages";
import { TemplateSummaryCard } from "./TemplateSummaryCard";
import { startTemplate } from "./templateActions";
import { texts } from "./texts";

interface TemplateListItem {
  readonly notetype: AnkiNotetype;
  readonly template: AnkiTemplate;
}

/** Lists the card templates of all note types, or of one. */
export function AnkiTemplateListPage({ notetypeId }: { notetypeId?: NotetypeId }) {
  const say = useText();
  const navigator = useNavigator();
  const start = useSetAtom(startTemplate);
  const [searchText, setSearchText] = useState("");
  const [filter, setFilter] = useState(noNotetypeFilter);
  const search = useListSearch({
    searchText,
    onSearch: setSearchText,
    label: texts.searchTemplates,
    placeholder: texts.searchTemplateName,
  });
  const word = searchText.trim().toLowerCase();
  const isNamed = (...names: Text[]) => names.some((name) => say(name).toLowerCase().includes(word));
  const isFound = ({ notetype, template }: TemplateListItem) =>
    (notetypeId === undefined || notetype.id === notetypeId) &&
    isInCategory(filter.category, notetype) &&
    isFromSource(filter.source, template) &&
    isNamed(
      templateDisplayName(notetype, template),
      notetypeDisplayName(notetype),
      kindLabel(template.originalStockKind || notetype.originalStockKind),
    );
  const create = async () => {
    if (!(await start(notetypeId)) || notetypeId !== undefined) return;
    // In the complete list, the new template would be below the built-in ones.
    setSearchText("");
    setFilter({ source: "mine" });
  };
  return (
    <Page
      title={say(texts.cardTemplates)}
      actions={search.button}
      subheader={
        notetypeId === undefined && (
          <NotetypeFilters filter={filter} onChange={setFilter} mine={texts.onlyMine} />
        )
      }
      footer={
        <Button wide icon={<AddIcon />} onClick={create}>
          {say(texts.newTemplate)}
        </Button>
      }
    >
      {search.field && <div className="mb-3">{search.field}</div>}
      <LoadedView of={notetypeListProvider}>
        {(notetypes) => {
          const items = notetypes.flatMap((notetype) =>
            notetype.tmpls.map((template) => ({ notetype, template })),
          );
          const found = builtInFirst(items.filter(isFound));
          if (found.length === 0)
            return <EmptyState icon={<TemplatesIcon />} title={say(texts.noTemplateFound)} />;
          return (
            <>
              <p aria-live="polite" className="mb-2 px-1 text-muted text-sm">
                {say(texts.templatesInTotal(found.length))}
              </p>
              <VirtualList
                items={found}
                keyOf={({ notetype, template }) => `${notetype.id}_${template.ord}`}
                estimatedHeight={190}
                gap={14}
                query={filter}
              >
                {({ notetype, template }) => (
                  <TemplateSummaryCard
                    notetype={notetype}
                    template={template}
                    onTap={() =>
                      navigator.push(templateDetailPage, { notetypeId: notetype.id, ord: template.ord })
                    }
                  />
                )}
              </VirtualList>
            </>
          );
        }}
      </LoadedView>
    </Page>
  );
}

const kindLabel = (kind: number): Text =>
  kind === StockKind.none || kind === StockKind.typeToCompare
    ? texts.customTemplate
    : cardTypePresetFor(kind).title;

const builtInFirst = (items: readonly TemplateListItem[]) =>
  items.toSorted(
    (one, other) => Number(other.template.preventDeletion) - Number(one.template.preventDeletion),
  );
