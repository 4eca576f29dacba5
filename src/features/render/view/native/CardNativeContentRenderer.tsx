import "./cardText.css";
import { useContext } from "react";
import PictureIcon from "~icons/material-symbols/crop-free-rounded";
import TypeIcon from "~icons/material-symbols/keyboard-outline-rounded";
import WordIcon from "~icons/material-symbols/menu-book-outline-rounded";
import HiddenIcon from "~icons/material-symbols/visibility-off-outline-rounded";
import { useText } from "../../../../core/ui/useText";
import { CardSemanticAnalyzer } from "../../CardSemanticAnalyzer";
import type { ContentToken } from "../../contentTokens";
import { useCardSide } from "../media/CardSideContext";
import { CardStylesContext } from "./CardStyles";
import { CardTokens } from "./CardTokens";
import { InlineTypeAnswerField } from "./InlineTypeAnswerField";
import { NativeCardScrollView } from "./NativeCardScrollView";

const kindIcons = {
  cloze: <HiddenIcon />,
  occlusion: <PictureIcon />,
  typeAnswer: <TypeIcon />,
  vocabulary: <WordIcon />,
};

interface CardNativeContentRendererProps {
  tokens: readonly ContentToken[];
  padding: string;
}

/** Draws one side of a card with the app's own components. */
export function CardNativeContentRenderer({ tokens, padding }: CardNativeContentRendererProps) {
  const say = useText();
  const { isAnswerSide, isPreview, hasAnswerBar } = useCardSide();
  const { isCentred } = useContext(CardStylesContext);
  const content = <CardTokens tokens={withoutLastRule(tokens)} />;
  const { type, label } = CardSemanticAnalyzer.analyze(tokens);
  if (isPreview) {
    return (
      <div className="card-view card-preview h-full overflow-hidden" style={{ padding }} inert>
        {content}
      </div>
    );
  }
  const blankCount = isAnswerSide || hasAnswerBar ? 0 : typedBlankCount(tokens);
  return (
    <div className="card-view flex h-full flex-col text-ink text-lg" data-centred={isCentred || undefined}>
      <NativeCardScrollView isAnswerSide={isAnswerSide} padding={padding}>
        {/* The key closes hints and blanks when the card turns. */}
        <div key={String(isAnswerSide)} className="card-content">
          {/* The other kinds are obvious from their content. */}
          {type !== "qa" && type !== "choice" && (
            <p className="card-kind mb-1.5 flex min-h-5 items-center gap-1.5 font-bold text-brand text-xs">
              <span
                aria-hidden
                className="flex size-5 items-center justify-center rounded-full bg-brand-soft text-sm"
              >
                {kindIcons[type]}
              </span>
              {say(label)}
            </p>
          )}
          {content}
        </div>
      </NativeCardScrollView>
      {blankCount > 0 && (
        // Below the text, so that the keyboard leaves both visible.
        <div style={{ padding, paddingTop: 0 }}>
          <InlineTypeAnswerField fieldName="cloze" blankCount={blankCount} />
        </div>
      )}
    </div>
  );
}

/** Removes a trailing `<hr>`. It separates nothing if the fields of the answer are empty. */
function withoutLastRule(tokens: readonly ContentToken[]) {
  const last = tokens.at(-1);
  return last?.kind === "text" && /^\s*<hr\b[^<>]*>\s*$/i.test(last.text) ? tokens.slice(0, -1) : tokens;
}

/** Counts the blanks with input fields, in the first text that has any. */
function typedBlankCount(tokens: readonly ContentToken[]): number {
  const group = tokens.find((token) => token.kind === "clozeGroup" && token.hasTypeAnswer);
  return group?.kind === "clozeGroup" ? group.blanks.filter((blank) => blank.active).length : 0;
}
