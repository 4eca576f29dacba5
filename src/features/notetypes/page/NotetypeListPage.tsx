import { useState } from "react";
import AddIcon from "~icons/material-symbols/add-rounded";
import TypesIcon from "~icons/material-symbols/category-outline-rounded";
import { notetypeListProvider } from "../../../core/db/notetypes/notetypeListProvider";
import { useAtomValue } from "../../../core/state/atom";
import { useNavigator } from "../../../core/ui/navigator/navigatorProvider";
import { Page } from "../../../core/ui/navigator/Page";
import { useText } from "../../../core/ui/useText";
import { Button } from "../../../core/ui/widgets/Button";
import { EmptyState } from "../../../core/ui/widgets/EmptyState";
import { LoadedView } from "../../../core/ui/widgets/LoadedView";
import { VirtualList } from "../../../core/ui/widgets/VirtualList";
import { useListSearch } from "../../browser/list/useListSearch";
import { findNotetypes } from "../findNotetypes";
import { NotetypeFilters, noNotetypeFilter } from "../NotetypeFilters";
import { noteCountsByNotetypeProvider } from "../notetypeCounts";
import { notetypeDetailPage, notetypeEditPage } from "../pages";
import { texts as notetypeTexts } from "../texts";
import { NotetypeListTile } from "./NotetypeListTile";
import { texts } from "./texts";

export function NotetypeListPage() {
  const say = useText();
  const navigator = useNavigator();
  const [searchText, setSearchText] = useState("");
  const [filter, setFilter] = useState(noNotetypeFilter);
  const { data: noteCounts } = useAtomValue(noteCountsByNotetypeProvider);
  const search = useListSearch({
    searchText,
    onSearch: setSearchText,
    label: texts.searchNotetypes,
    placeholder: notetypeTexts.searchNotetypes,
  });
  const create = async () => {
    if (!(await navigator.push(notetypeEditPage, {}))) return;
    // Without filters, the new note type is the first in the list.
    setSearchText("");
    setFilter(noNotetypeFilter);
  };
  return (
    <Page
      title={say(texts.allTypes)}
      actions={search.button}
      subheader={<NotetypeFilters filter={filter} onChange={setFilter} />}
      footer={
        <Button wide icon={<AddIcon />} onClick={create}>
          {say(texts.newNotetype)}
        </Button>
      }
    >
      {search.field && <div className="mb-3">{search.field}</div>}
      <LoadedView of={notetypeListProvider}>
        {(notetypes) => {
          const found = findNotetypes(notetypes, { filter, searchText, say });
          if (found.length === 0)
            return <EmptyState icon={<TypesIcon />} title={say(notetypeTexts.noNotetypeFound)} />;
          return (
            <VirtualList items={found} keyOf={({ id }) => id} estimatedHeight={150} gap={12} query={filter}>
              {(notetype) => (
                <NotetypeListTile
                  notetype={notetype}
                  noteCount={noteCounts?.get(notetype.id) ?? 0}
                  onTap={() => navigator.push(notetypeDetailPage, { notetypeId: notetype.id })}
                />
              )}
            </VirtualList>
          );
        }}
      </LoadedView>
    </Page>
  );
}
