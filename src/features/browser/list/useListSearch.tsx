import { type ReactNode, useEffect, useRef, useState } from "react";
import SearchOffIcon from "~icons/material-symbols/search-off-rounded";
import SearchIcon from "~icons/material-symbols/search-rounded";
import type { Text } from "../../../core/text/Text";
import { commonTexts } from "../../../core/ui/commonTexts";
import { useText } from "../../../core/ui/useText";
import { IconButton } from "../../../core/ui/widgets/IconButton";
import { SearchField } from "../../../core/ui/widgets/SearchField";
import { texts } from "./texts";

interface ListSearch {
  /** What the list is searched for now. */
  searchText: string;
  onSearch: (text: string) => void;
  /** Of the button. */
  label?: Text;
  placeholder: Text;
}

/** A button that opens the search of a list, and its field. Hiding the field ends the search. */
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
  const [isWanted, setWanted] = useState(false);
  const isOpen = isWanted || searchText !== "";
  const toggle = () => {
    if (isOpen) onSearch("");
    setWanted(!isOpen);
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
      <SettledSearchField
        key={placeholder.en}
        value={searchText}
        onSearch={(text) => {
          // An emptied field stays for the next word.
          setWanted(true);
          onSearch(text);
        }}
        placeholder={say(placeholder)}
        autoFocus={isWanted}
      />
    ),
  };
}

interface SettledSearchFieldProps {
  /** What is searched for now. */
  value: string;
  onSearch: (text: string) => void;
  placeholder: string;
  autoFocus?: boolean;
}

/** A search through the whole collection begins when the fingers rest for a moment, not with each letter. */
function SettledSearchField({ value, onSearch, ...field }: SettledSearchFieldProps) {
  const [typed, setTyped] = useState(value);
  const pause = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(pause.current), []);
  const type = (text: string) => {
    setTyped(text);
    clearTimeout(pause.current);
    pause.current = setTimeout(() => onSearch(text.trim()), text ? 150 : 0);
  };
  return <SearchField {...field} value={typed} onChange={type} />;
}
