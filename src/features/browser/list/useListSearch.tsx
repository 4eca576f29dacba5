import { type ReactNode, useEffect, useRef, useState } from "react";
import SearchOffIcon from "~icons/material-symbols/search-off-rounded";
import SearchIcon from "~icons/material-symbols/search-rounded";
import type { Text } from "../../../core/text/Text";
import { commonTexts } from "../../../core/ui/commonTexts";
import { blockDoubleTap } from "../../../core/ui/doubleTap";
import { useText } from "../../../core/ui/useText";
import { IconButton } from "../../../core/ui/widgets/IconButton";
import { SearchField } from "../../../core/ui/widgets/SearchField";
import { texts } from "./texts";

interface ListSearch {
  searchText: string;
  onSearch: (text: string) => void;
  /** The label of the button. "Search" by default. */
  label?: Text;
  placeholder: Text;
}

/** Returns the search field of a list, and the button that shows or hides it. Hiding it ends the search. */
export function useListSearch({
  searchText,
  onSearch,
  label = commonTexts.search,
  placeholder,
}: ListSearch): {
  button: ReactNode;
  field: ReactNode;
} {
  const say = useText();
  const [isOpenWhenEmpty, setOpenWhenEmpty] = useState(false);
  const isOpen = isOpenWhenEmpty || searchText !== "";
  const toggle = () => {
    if (isOpen) onSearch("");
    setOpenWhenEmpty(!isOpen);
    // A double tap would undo it.
    blockDoubleTap();
  };
  return {
    button: (
      <IconButton
        icon={isOpen ? <SearchOffIcon /> : <SearchIcon />}
        label={say(isOpen ? texts.hideSearch : label)}
        onClick={toggle}
      />
    ),
    field: isOpen && (
      <DebouncedSearchField
        key={placeholder.en}
        value={searchText}
        onSearch={(text) => {
          // An empty field stays open for the next search.
          setOpenWhenEmpty(true);
          onSearch(text);
        }}
        placeholder={say(placeholder)}
        // With a text, the results matter: the keyboard would cover them when the learner changes the list.
        autoFocus={isOpenWhenEmpty && searchText === ""}
      />
    ),
  };
}

interface DebouncedSearchFieldProps {
  value: string;
  onSearch: (text: string) => void;
  placeholder: string;
  autoFocus?: boolean;
}

/** Debounces the search: it reads the whole collection, which is too slow for every letter. */
function DebouncedSearchField({ value, onSearch, ...field }: DebouncedSearchFieldProps) {
  const [typedText, setTypedText] = useState(value);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(timer.current), []);
  const changeText = (text: string) => {
    setTypedText(text);
    clearTimeout(timer.current);
    timer.current = setTimeout(() => onSearch(text.trim()), text ? 150 : 0);
  };
  return <SearchField {...field} value={typedText} onChange={changeText} />;
}
