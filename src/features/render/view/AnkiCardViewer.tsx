import { type MouseEvent, useEffect, useMemo, useRef, useState } from "react";
import { useAtomValue } from "../../../core/state/atom";
import { isBlankHtml } from "../../../core/text/html";
import { languageOfText } from "../../../core/text/languageOfText";
import { stripHtmlToSummary } from "../../../core/text/stripHtmlToSummary";
import { classes } from "../../../core/ui/classes";
import { useText } from "../../../core/ui/useText";
import { ttsServiceProvider } from "../../audio/TtsService";
import type { ChoiceOptionSegment, ContentToken } from "../contentTokens";
import { styleSheetsOf } from "../needsOwnPage";
import type { RenderedCardSides } from "../renderCardSides";
import { AutoplayQueue, autoplayTokens } from "./media/AutoplayQueue";
import {
  CardSideContext,
  nothingPicked,
  type PickedOptions,
  type ShownSide,
  withPicked,
} from "./media/CardSideContext";
import { cardSoundProvider } from "./media/cardSound";
import { CardNativeContentRenderer } from "./native/CardNativeContentRenderer";
import { CardStylesContext, noStyles, readCardStyles } from "./native/CardStyles";
import { useCardFonts } from "./native/useCardFonts";
import { CardPageView } from "./page/CardPageView";
import { useIsDark } from "./page/useRootAppearance";
import { texts } from "./texts";

export interface AnkiCardViewerProps {
  /** From `renderCardSides`. */
  sides: RenderedCardSides;
  isAnswerSide: boolean;
  /** The card's `ord`. Image masks use its cloze number, and style sheets the number of its template. */
  cardOrdinal?: number;
  /** "webview" shows the card as a page in a frame, with all of its CSS and scripts. */
  mode?: "native" | "webview";
  /** The style sheet of the note type. */
  cardCss?: string;
  /** A small preview in a list, where nothing reacts to taps. */
  isPreview?: boolean;

  /** Whether the side plays its sounds when it comes into view. */
  autoPlay?: boolean;
  /** A side that is out of view is silent, and preloads its speech. */
  isInView?: boolean;
  /** Whether the answer side repeats the sounds of the question. */
  replayq?: boolean;

  /** The typed answer. By default, the viewer stores it itself. */
  typedAnswer?: string;
  onTypedAnswer?: (text: string) => void;
  /** Called when the learner has typed the answer. Without it, the input fields have no button for that. */
  onCheckAnswer?: () => void;
  /** Whether the surrounding page has the input fields. The card then only marks the blanks. */
  hasAnswerBar?: boolean;
  /** The picked options. By default, the viewer stores them itself. */
  picked?: PickedOptions;
  onOptionSelected?: (option: ChoiceOptionSegment) => void;

  /** Called for a tap on anything that is not interactive itself. */
  onTap?: () => void;
  /** CSS padding of the content. */
  padding?: string;
  className?: string;
}

/**
 * One side of a card. Fills the given height and scrolls inside. Use the card's id as `key`, or typed, picked
 * and revealed answers would be kept for the next card.
 */
export function AnkiCardViewer({
  sides: newSides,
  isAnswerSide,
  cardOrdinal = 0,
  mode = "native",
  cardCss = "",
  isPreview = false,
  autoPlay = false,
  isInView = true,
  replayq = true,
  typedAnswer,
  onTypedAnswer,
  onCheckAnswer,
  hasAnswerBar,
  picked,
  onOptionSelected,
  onTap,
  padding = isPreview ? "0.5rem" : "1rem",
  className,
}: AnkiCardViewerProps) {
  const say = useText();
  const sides = useSameWhileEqual(newSides);
  const [html, tokens] = isAnswerSide
    ? [sides.answerHtml, sides.answerTokens]
    : [sides.questionHtml, sides.questionTokens];
  // Without this, a screen reader would read the card with a voice for the app's language.
  const language = useMemo(() => languageOfText(stripHtmlToSummary(html)), [html]);
  const isDark = useIsDark();
  const styles = useMemo(
    () =>
      mode === "native"
        ? readCardStyles(styleSheetsOf(cardCss, html).join("\n"), isDark, cardOrdinal)
        : noStyles,
    [mode, cardCss, html, isDark, cardOrdinal],
  );
  useCardFonts(styles);
  const player = useAutoplayQueue({
    tokens,
    isAnswerSide,
    autoPlay: autoPlay && !isPreview,
    isInView,
    replayq,
  });
  const [ownTypedAnswer, setOwnTypedAnswer] = useState("");
  const [ownPicked, setOwnPicked] = useState(nothingPicked);
  const side: ShownSide = {
    isAnswerSide,
    isInView,
    isPreview,
    clozeOrdinal: cardOrdinal + 1,
    typedAnswer: typedAnswer ?? ownTypedAnswer,
    onTypedAnswer: (text) => {
      setOwnTypedAnswer(text);
      onTypedAnswer?.(text);
    },
    onCheckAnswer,
    hasAnswerBar,
    picked: picked ?? ownPicked,
    onOptionSelected: (option, options) => {
      setOwnPicked((now) => withPicked(now, option, options));
      onOptionSelected?.(option);
    },
    player,
  };
  const hadSelection = useRef(false);
  const tap = (event: MouseEvent) => {
    const hasOwnUse = (event.target as Element).closest("a, button, input, textarea, summary, video, label");
    // A tap beside selected text only clears the selection.
    if (!hasOwnUse && !hadSelection.current && !hasSelection()) onTap?.();
  };

  const nativeContent = (
    <CardStylesContext value={styles}>
      <CardNativeContentRenderer tokens={tokens} padding={padding} />
    </CardStylesContext>
  );
  return (
    <CardSideContext value={side}>
      {/* biome-ignore lint/a11y: a shortcut for touch; there is a button that turns the card, too */}
      <div
        lang={language}
        onPointerDown={() => {
          hadSelection.current = hasSelection();
        }}
        onClick={onTap && tap}
        className={classes("h-full min-h-0", className)}
      >
        {isEmptySide(html) ? (
          <p className="flex h-full items-center justify-center p-4 text-muted text-sm">
            {say(texts.nothingToShow)}
          </p>
        ) : mode === "webview" && !isPreview && !hasMasks(tokens) ? (
          <CardPageView html={html} tokens={tokens} css={cardCss} cardOrdinal={cardOrdinal} onTap={onTap}>
            {nativeContent}
          </CardPageView>
        ) : (
          nativeContent
        )}
      </div>
    </CardSideContext>
  );
}

/** Returns the same object while its content is equal. A new one would stop sounds and close hints. */
function useSameWhileEqual<Value>(value: Value): Value {
  const latest = useRef({ value, json: "" });
  if (latest.current.value !== value || !latest.current.json) {
    const json = JSON.stringify(value);
    if (json !== latest.current.json) latest.current = { value, json };
  }
  return latest.current.value;
}

const hasSelection = () => !!window.getSelection()?.toString();

const isEmptySide = (html: string) => isBlankHtml(html) && !/<(?:input|iframe)\b/i.test(html);

/** Image masks react to taps, which only the native view supports. */
const hasMasks = (tokens: readonly ContentToken[]) => tokens.some((token) => token.kind === "occlusion");

interface AutoplayProps {
  tokens: readonly ContentToken[];
  isAnswerSide: boolean;
  autoPlay: boolean;
  isInView: boolean;
  replayq: boolean;
}

function useAutoplayQueue({
  tokens,
  isAnswerSide,
  autoPlay,
  isInView,
  replayq,
}: AutoplayProps): AutoplayQueue {
  const sound = useAtomValue(cardSoundProvider);
  const speaker = useAtomValue(ttsServiceProvider);
  const queue = useMemo(() => new AutoplayQueue(sound, speaker), [sound, speaker]);
  const autoplayed = useMemo(
    () => (autoPlay ? autoplayTokens({ tokens, isAnswerSide, replayq }) : []),
    [tokens, isAnswerSide, autoPlay, replayq],
  );
  const lastPlayed = useRef<typeof autoplayed>(undefined);
  useEffect(() => {
    const isBack = lastPlayed.current === autoplayed;
    lastPlayed.current = isInView ? autoplayed : undefined;
    if (!isInView) {
      for (const token of autoplayed) if (token.kind === "tts") void speaker.preload(token);
      return;
    }
    // Runs again when a page above this one closes. Sound that was started there must not be interrupted.
    if (autoplayed.length && (!isBack || queue.hasFocus())) void queue.play(autoplayed);
    return () => queue.stop();
  }, [queue, speaker, autoplayed, isInView]);
  return queue;
}
