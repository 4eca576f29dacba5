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
  const { data: known = [] } = useAtomValue(tagListProvider);
  const [picked, setPicked] = useState(initial);
  const [typed, setTyped] = useState("");
  /** The search text when a tag was last tapped. "Done" must not create a tag from it. */
  const [searched, setSearched] = useState("");
  const tags = [...new Set([...known, ...picked])].sort();
  const withTyped = () => {
    const wanted = tagFrom(typed);
    const tag = tags.find((each) => each.toLowerCase() === wanted.toLowerCase()) ?? wanted;
    return tag && !picked.includes(tag) ? [...picked, tag] : picked;
  };
  const add = (event?: FormEvent) => {
    event?.preventDefault();
    setPicked(withTyped());
    setTyped("");
  };
  const toggle = (tag: string) => {
    setPicked(picked.includes(tag) ? picked.filter((each) => each !== tag) : [...picked, tag]);
    setSearched(typed);
  };
  const finish = () => onDone(typed === searched ? picked : withTyped());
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
        <SearchField value={typed} onChange={setTyped} placeholder={say(texts.searchTags)} />
      </form>
      <div className="-mx-4 mt-2 h-[45dvh] overflow-y-auto overscroll-contain">
        <LoadedView of={tagListProvider}>
          {() => <TagRows tags={tags} picked={picked} typed={typed} onAdd={() => add()} onToggle={toggle} />}
        </LoadedView>
      </div>
    </Sheet>
  );
}

interface TagRowsProps {
  tags: readonly string[];
  picked: readonly string[];
  typed: string;
  onAdd: () => void;
  onToggle: (tag: string) => void;
}

const maxRows = 200;

function TagRows({ tags, picked, typed, onAdd, onToggle }: TagRowsProps) {
  const say = useText();
  const wanted = tagFrom(typed);
  const found = tags.filter((tag) => tag.toLowerCase().includes(wanted.toLowerCase()));
  const isNew = wanted !== "" && !tags.some((tag) => tag.toLowerCase() === wanted.toLowerCase());
  if (found.length === 0 && !isNew)
    return <p className="py-12 text-center text-muted text-sm">{say(texts.noTags)}</p>;
  return (
    <>
      {isNew && (
        <Row
          icon={<AddIcon />}
          title={<span className="text-brand">{say(texts.createTag(wanted))}</span>}
          detail={wanted !== typed.trim() && say(texts.blanksInTag)}
          chevron={false}
          onTap={onAdd}
        />
      )}
      {found.slice(0, maxRows).map((tag) => (
        <Row
          key={tag}
          icon={<TagIcon />}
          title={tag}
          value={picked.includes(tag) && <CheckIcon className="text-brand text-xl" />}
          chevron={false}
          onTap={() => onToggle(tag)}
        />
      ))}
    </>
  );
}
