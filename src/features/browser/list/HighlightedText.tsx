import type { ReactNode } from "react";
import { keepOptionLetters } from "../../render/keepOptionLetters";
import { listBlanks } from "../../render/listBlank";

/** A note in a list, at most four lines: its blanks are filled in, and what was searched for stands out. */
export function HighlightedText({ text, searchText }: { text: string; searchText: string }) {
  return (
    <span className="wrap-anywhere line-clamp-4">
      {text.split(listBlanks).map((piece, index) =>
        index % 2 ? (
          <b key={index} className="font-bold text-brand">
            {piece || "..."}
          </b>
        ) : (
          <span key={index}>{markHits(piece, searchText)}</span>
        ),
      )}
    </span>
  );
}

function markHits(text: string, searchText: string): ReactNode {
  if (!searchText) return keepOptionLetters(text);
  const pattern = new RegExp(`(${searchText.replace(/[.*+?^${}()|[\]\\]/g, "\\$&")})`, "gi");
  return text.split(pattern).map((piece, index) =>
    index % 2 ? (
      <mark key={index} className="rounded bg-brand/25 font-bold text-brand">
        {piece}
      </mark>
    ) : (
      piece
    ),
  );
}
