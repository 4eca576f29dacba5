import CloseIcon from "~icons/material-symbols/close-rounded";
import SearchIcon from "~icons/material-symbols/search-rounded";
import { commonTexts } from "../commonTexts";
import { hideKeyboard } from "../hideKeyboard";
import { isEnter } from "../isEnter";
import { useText } from "../useText";
import { IconButton } from "./IconButton";

interface SearchFieldProps {
  value: string;
  onChange: (value: string) => void;
  placeholder?: string;
  autoFocus?: boolean;
}

export function SearchField({ value, onChange, placeholder, autoFocus }: SearchFieldProps) {
  const say = useText();
  return (
    <div className="flex h-11 items-center gap-2 rounded-2xl border border-line/70 bg-surface pl-3.5 focus-within:border-brand">
      <SearchIcon className="shrink-0 text-muted text-xl" />
      <input
        type="search"
        enterKeyHint="search"
        aria-label={placeholder ?? say(commonTexts.search)}
        placeholder={placeholder ?? say(commonTexts.search)}
        // biome-ignore lint/a11y/noAutofocus: the learner has just asked to search
        autoFocus={autoFocus}
        value={value}
        onChange={(event) => onChange(event.target.value)}
        onKeyDown={(event) => {
          // In a form, Enter has another function.
          if (isEnter(event) && !event.currentTarget.form) hideKeyboard();
        }}
        className="h-full min-w-0 flex-1 bg-transparent text-base outline-none placeholder:text-muted/60 [&::-webkit-search-cancel-button]:hidden"
      />
      {value && (
        <IconButton
          icon={<CloseIcon />}
          label={say(commonTexts.clearSearch)}
          // Keeps the phone's keyboard open for the next word.
          onMouseDown={(event) => event.preventDefault()}
          onClick={({ detail, currentTarget }) => {
            // This button disappears. After a tap, the focus would open the phone's keyboard over the results.
            if (detail === 0) currentTarget.parentElement?.querySelector("input")?.focus();
            onChange("");
          }}
          className="text-muted text-xl"
        />
      )}
    </div>
  );
}
