import "./cardText.css";
import { useText } from "../../../../core/ui/useText";
import { listBlanks } from "../../listBlank";
import { ClozeRevealChip } from "./ClozeRevealChip";
import { texts } from "./texts";

/** The text of a card in a list, at most two lines, its blanks as in study. */
export function ClozeLine({ text }: { text: string }) {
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
  const isUnnamed = ["", "...", "[...]"].includes(answer);
  return (
    <ClozeRevealChip hint="" shownHint={null}>
      {isUnnamed ? say(texts.blankAnswer) : answer}
    </ClozeRevealChip>
  );
}
