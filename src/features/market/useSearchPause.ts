import { useEffect, useState } from "react";

const pauseMs = 300;

/** Searches once the learner has paused. True while what was typed has not been searched for yet. */
export function useSearchPause(typed: string, search: (keyword: string) => void): boolean {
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
