import type { ReactNode } from "react";
import { keepOptionLetters } from "../../render/keepOptionLetters";
import { listBlanks } from "../../render/listBlank";

/** Up to four lines of a note, with the answers of its blanks. Highlights the words of the search. */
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
