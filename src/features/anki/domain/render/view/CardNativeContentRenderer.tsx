import "./cardText.css";
import type { Text } from "../../../../../core/text/Text";
import { useText } from "../../../../../core/ui/useText";
import { Chip } from "../../../../../core/ui/widgets/Chip";
import type { ContentToken } from "../contentTokens";
import { useCardSide } from "./CardSideContext";
import { CardTokens } from "./CardTokens";
import { InlineTypeAnswerField } from "./InlineTypeAnswerField";
import { NativeCardScrollView } from "./NativeCardScrollView";

interface CardNativeContentRendererProps {
  tokens: readonly ContentToken[];
  /** What kind of question it is. */
  badge?: Text;
  padding: string;
}

/** One side of a card, drawn with the app's own views. */
export function CardNativeContentRenderer({ tokens, badge, padding }: CardNativeContentRendererProps) {
  const say = useText();
  const { isAnswerSide, isPreview, hasAnswerBar } = useCardSide();
  const content = <CardTokens tokens={tokens} />;
  if (isPreview) {
    return (
      <div className="card-view card-preview h-full overflow-hidden" style={{ padding }} inert>
        {content}
      </div>
    );
  }
  const blankCount = isAnswerSide || hasAnswerBar ? 0 : typedBlankCount(tokens);
  return (
    <div className="card-view flex h-full flex-col text-ink text-lg">
      <NativeCardScrollView isAnswerSide={isAnswerSide} padding={padding}>
        {/* A short card does not cling to the top, and its question stays in place when the card turns. */}
        <div aria-hidden className="min-h-0 shrink basis-[12%]" />
        {/* Hints and blanks that were opened on one side are closed on the other. */}
        <div key={String(isAnswerSide)} className="w-full shrink-0">
          {badge && (
            <div className="mb-3">
              <Chip tone="brand">{say(badge)}</Chip>
            </div>
          )}
          {content}
        </div>
      </NativeCardScrollView>
      {blankCount > 0 && (
        // Below the text, where the keyboard leaves both in sight.
        <div style={{ padding, paddingTop: 0 }}>
          <InlineTypeAnswerField fieldName="cloze" blankCount={blankCount} />
        </div>
      )}
    </div>
  );
}

/** Blanks that are typed into, of the first text that has some. */
function typedBlankCount(tokens: readonly ContentToken[]): number {
  const group = tokens.find((token) => token.kind === "clozeGroup" && token.hasTypeAnswer);
  return group?.kind === "clozeGroup" ? group.blanks.filter((blank) => blank.active).length : 0;
}
