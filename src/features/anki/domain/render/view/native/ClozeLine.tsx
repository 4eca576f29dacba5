/*
 * Cuts a line of card text at its blanks and turns each into a pill that opens and closes by
 * itself. A pill keeps its own state, so the others stay as they are.
 */
import { useState } from "react";
import { classes } from "../../../../../../core/ui/classes";
import { useText } from "../../../../../../core/ui/useText";
import { listBlanks } from "../../listBlank";
import { texts } from "./texts";

/** The text of a card in a list, at most two lines, its blanks as pills. */
export function ClozeLine({ text }: { text: string }) {
  // Splitting is expected to leave the answers at odd positions, with plain text at the even ones.
  return (
    <span className="line-clamp-2">
      {text
        .split(listBlanks)
        .map((piece, index) =>
          index % 2 ? <ClozeBlankPill key={`${index}${piece}`} answer={piece} /> : piece,
        )}
    </span>
  );
}

function ClozeBlankPill({ answer }: { answer: string }) {
  const say = useText();
  const [isRevealed, setRevealed] = useState(false);
  const isUnnamed = ["", "...", "[...]"].includes(answer);
  // The width hints at the length within limits: 2 letters give 4 underscores, 20 give 12.
  const width = isUnnamed ? 6 : Math.min(Math.max(answer.length, 4), 12);
  return (
    <button
      type="button"
      aria-label={isRevealed ? undefined : say(texts.revealBlank(""))}
      onClick={(event) => {
        // Keeps the tap from also reaching a click handler around the line.
        event.stopPropagation();
        setRevealed(!isRevealed);
      }}
      className={classes(
        "mx-0.5 inline rounded-md border border-brand/50 px-1.5 font-bold text-[0.75em]",
        isRevealed ? "bg-brand-soft text-brand" : "bg-brand text-on-brand tracking-wider",
      )}
    >
      {isRevealed ? (isUnnamed ? say(texts.blankAnswer) : answer) : "_".repeat(width)}
    </button>
  );
}
