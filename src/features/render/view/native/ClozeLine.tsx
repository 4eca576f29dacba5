import "./cardText.css";
import { useText } from "../../../../core/ui/useText";
import { keepOptionLetters } from "../../keepOptionLetters";
import { listBlanks } from "../../listBlank";
import { ClozeRevealChip } from "./ClozeRevealChip";
import { texts } from "./texts";

/** The text of a card in a list, on at most two lines. Its blanks look as in study. */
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
    // Not focusable by keyboard: the row around it is, and has the text as its name.
    <ClozeRevealChip hint="" shownHint={null} tabIndex={-1}>
      {isUnnamed ? say(texts.blankAnswer) : answer}
    </ClozeRevealChip>
  );
}
