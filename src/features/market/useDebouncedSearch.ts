import { useEffect, useState } from "react";

const pauseMs = 300;

/** Debounces the search. Returns true while a search is pending. */
export function useDebouncedSearch(typed: string, search: (keyword: string) => void): boolean {
  const keyword = typed.trim();
  const [searched, setSearched] = useState("");
  useEffect(() => {
    const timer = setTimeout(
      () => {
        search(keyword);
        setSearched(keyword);
      },
      keyword ? pauseMs : 0,
    );
    return () => clearTimeout(timer);
  }, [keyword, search]);
  return keyword !== searched;
}
