import "./cardText.css";
import { useText } from "../../../../core/ui/useText";
import { keepOptionLetters } from "../../keepOptionLetters";
import { listBlanks } from "../../listBlank";
import { ClozeRevealChip } from "./ClozeRevealChip";
import { texts } from "./texts";

/** The text of a card in a list, at most two lines, its blanks as in study. */
export function ClozeLine({ text }: { text: string }) {
  return (
    <span className="line-clamp-2">
      {keepOptionLetters(text)
        .split(listBlanks)
        .map((piece, index) =>
          index % 2 ? <ClozeBlankPill key={`${index}${piece}`} answer={piece} /> : piece,
        )}
    </span>
  );
}

function ClozeBlankPill({ answer }: { answer: string }) {
  const say = useText();
  const isUnnamed = ["", "...", "[...]"].includes(answer);
  return (
    // The row around it has the text for its name, and is where keys lead.
    <ClozeRevealChip hint="" shownHint={null} tabIndex={-1}>
      {isUnnamed ? say(texts.blankAnswer) : answer}
    </ClozeRevealChip>
  );
}
