import { type FormEvent, useState } from "react";
import AddIcon from "~icons/material-symbols/add-circle-outline-rounded";
import CheckIcon from "~icons/material-symbols/check-circle-rounded";
import TagIcon from "~icons/material-symbols/label-outline-rounded";
import { tagFrom } from "../../../core/db/tags";
import { useAtomValue } from "../../../core/state/atom";
import type { Navigator } from "../../../core/ui/navigator/Navigator";
import { useText } from "../../../core/ui/useText";
import { Button } from "../../../core/ui/widgets/Button";
import { LoadedView } from "../../../core/ui/widgets/LoadedView";
import { Row } from "../../../core/ui/widgets/Row";
import { SearchField } from "../../../core/ui/widgets/SearchField";
import { Sheet } from "../../../core/ui/widgets/Sheet";
import { tagListProvider } from "../tagListProvider";
import { texts } from "../texts";

/** Lets the learner pick and create tags. Returns `undefined` if they close the sheet without "Done". */
export const showTagPickerSheet = (navigator: Navigator, tags: readonly string[]) =>
  navigator.showSheet<readonly string[]>((close) => <TagPickerSheet initial={tags} onDone={close} />);

interface TagPickerSheetProps {
  initial: readonly string[];
  onDone: (tags: readonly string[]) => void;
}

function TagPickerSheet({ initial, onDone }: TagPickerSheetProps) {
  const say = useText();
  const { data: storedTags = [] } = useAtomValue(tagListProvider);
  const [selectedTags, setSelectedTags] = useState(initial);
  const [searchText, setSearchText] = useState("");
  /** The search text when a tag was last tapped. "Done" must not create a tag from it. */
  const [usedSearchText, setUsedSearchText] = useState("");
  const tags = [...new Set([...storedTags, ...selectedTags])].sort();
  const withNewTag = () => {
    const newTag = tagFrom(searchText);
    const tag = tags.find((each) => each.toLowerCase() === newTag.toLowerCase()) ?? newTag;
    return tag && !selectedTags.includes(tag) ? [...selectedTags, tag] : selectedTags;
  };
  const add = (event?: FormEvent) => {
    event?.preventDefault();
    setSelectedTags(withNewTag());
    setSearchText("");
  };
  const toggle = (tag: string) => {
    setSelectedTags(
      selectedTags.includes(tag) ? selectedTags.filter((each) => each !== tag) : [...selectedTags, tag],
    );
    setUsedSearchText(searchText);
  };
  const finish = () => onDone(searchText === usedSearchText ? selectedTags : withNewTag());
  return (
    <Sheet
      title={say(texts.selectTags)}
      actions={
        <Button kind="quiet" className="text-base text-brand" onClick={finish}>
          {say(texts.tagsDone)}
        </Button>
      }
    >
      <form onSubmit={add}>
        <SearchField value={searchText} onChange={setSearchText} placeholder={say(texts.searchTags)} />
      </form>
      <div className="-mx-4 mt-2 h-[45dvh] overflow-y-auto overscroll-contain">
        <LoadedView of={tagListProvider}>
          {() => (
            <TagRows
              tags={tags}
              selectedTags={selectedTags}
              searchText={searchText}
              onAdd={() => add()}
              onToggle={toggle}
            />
          )}
        </LoadedView>
      </div>
    </Sheet>
  );
}

interface TagRowsProps {
  tags: readonly string[];
  selectedTags: readonly string[];
  searchText: string;
  onAdd: () => void;
  onToggle: (tag: string) => void;
}

const maxRows = 200;

function TagRows({ tags, selectedTags, searchText, onAdd, onToggle }: TagRowsProps) {
  const say = useText();
  const newTag = tagFrom(searchText);
  const found = tags.filter((tag) => tag.toLowerCase().includes(newTag.toLowerCase()));
  const isNew = newTag !== "" && !tags.some((tag) => tag.toLowerCase() === newTag.toLowerCase());
  if (found.length === 0 && !isNew)
    return <p className="py-12 text-center text-muted text-sm">{say(texts.noTags)}</p>;
  return (
    <>
      {isNew && (
        <Row
          icon={<AddIcon />}
          title={<span className="text-brand">{say(texts.createTag(newTag))}</span>}
          detail={newTag !== searchText.trim() && say(texts.blanksInTag)}
          chevron={false}
          onTap={onAdd}
        />
      )}
      {found.slice(0, maxRows).map((tag) => (
        <Row
          key={tag}
          icon={<TagIcon />}
          title={tag}
          value={selectedTags.includes(tag) && <CheckIcon className="text-brand text-xl" />}
          isSelected={selectedTags.includes(tag)}
          chevron={false}
          onTap={() => onToggle(tag)}
        />
      ))}
    </>
  );
}
