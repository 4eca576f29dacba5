import { useEffect, useState } from "react";

const pauseMs = 300;

/** Debounces the search. Returns true while a search is pending. */
export function useDebouncedSearch(text: string, search: (keyword: string) => void): boolean {
  const keyword = text.trim();
  const [lastKeyword, setLastKeyword] = useState("");
  useEffect(() => {
    const timer = setTimeout(
      () => {
        search(keyword);
        setLastKeyword(keyword);
      },
      keyword ? pauseMs : 0,
    );
    return () => clearTimeout(timer);
  }, [keyword, search]);
  return keyword !== lastKeyword;
}
