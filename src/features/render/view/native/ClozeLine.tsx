import "./cardText.css";
import { useText } from "../../../../core/ui/useText";
import { listBlanks } from "../../listBlank";
import { ClozeRevealChip } from "./ClozeRevealChip";
import { texts } from "./texts";

/** The letter of an option, and what parts it from its words. */
const optionLetter = /(?<=^|\s)([A-Z]\.) (?=\S)/g;

/** The text of a card in a list, at most two lines, its blanks as in study. */
export function ClozeLine({ text }: { text: string }) {
  return (
    <span className="line-clamp-2">
      {text
        .replace(optionLetter, "$1\u00a0")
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
