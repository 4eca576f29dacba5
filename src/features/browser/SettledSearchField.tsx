import { useRef, useState } from "react";
import { SearchField } from "../../core/ui/widgets/SearchField";

interface SettledSearchFieldProps {
  /** What is searched for now. */
  value: string;
  onSearch: (text: string) => void;
  placeholder: string;
  autoFocus?: boolean;
}

/** A search through the whole collection begins when the fingers rest for a moment, not with each letter. */
export function SettledSearchField({ value, onSearch, ...field }: SettledSearchFieldProps) {
  const [typed, setTyped] = useState(value);
  const pause = useRef<ReturnType<typeof setTimeout>>(undefined);
  const type = (text: string) => {
    setTyped(text);
    clearTimeout(pause.current);
    pause.current = setTimeout(() => onSearch(text.trim()), text ? 150 : 0);
  };
  return <SearchField {...field} value={typed} onChange={type} />;
}
