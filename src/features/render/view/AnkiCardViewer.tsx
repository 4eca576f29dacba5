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
  /** The card's `ord`: image masks ask for the cloze number that belongs to it, and style sheets for its template. */
  cardOrdinal?: number;
  /** "webview" shows the card as a page of its own, with its style sheet and scripts; for beautified templates. */
  mode?: "native" | "webview";
  /** The style sheet of such a page. */
  cardCss?: string;
  /** A small picture of the card for a list. */
  isPreview?: boolean;

  /** The side plays its sounds by itself when it comes into view. */
  autoPlay?: boolean;
  /** Out of view, a side is silent, and what it will say is fetched. */
  isInView?: boolean;
  /** The answer side repeats the sounds of the question. */
  replayq?: boolean;

  /** What was typed so far; without it, the viewer keeps it itself. */
  typedAnswer?: string;
  onTypedAnswer?: (text: string) => void;
  /** Called when the learner has typed the answer; the fields have a button for it only if this is given. */
  onCheckAnswer?: () => void;
  /** The page around the card has the fields to type in; the card only marks the places. */
  hasAnswerBar?: boolean;
  /** Without it, the viewer keeps it itself: the first tap settles it. */
  picked?: PickedOptions;
  onOptionSelected?: (option: ChoiceOptionSegment) => void;

  /** A tap on anything that has no use of its own. */
  onTap?: () => void;
  /** Around the content, as in CSS. */
  padding?: string;
  className?: string;
}

/**
 * One side of a card. It fills the height that it is given and scrolls inside. Give it the card's id as `key`: what was
 * typed, picked and revealed belongs to one card.
 */
export function AnkiCardViewer({
  sides: givenSides,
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
  const sides = useSameWhileEqual(givenSides);
  const [html, tokens] = isAnswerSide
    ? [sides.answerHtml, sides.answerTokens]
    : [sides.questionHtml, sides.questionTokens];
  // Or a voice that reads the screen would say them in the app's language.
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
    // A tap beside selected words only lets go of them.
    if (!hasOwnUse && !hadSelection.current && !hasSelection()) onTap?.();
  };

  const nativeContent = (
    <CardStylesContext value={styles}>
      <CardNativeContentRenderer tokens={tokens} padding={padding} />
    </CardStylesContext>
  );
  return (
    <CardSideContext value={side}>
      {/* biome-ignore lint/a11y: a shortcut for fingers; whoever turns the card has a button for it */}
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

/** A card that is rendered again with the same result keeps its sounds playing and its hints open. */
function useSameWhileEqual<Value>(value: Value): Value {
  const kept = useRef({ value, json: "" });
  if (kept.current.value !== value || !kept.current.json) {
    const json = JSON.stringify(value);
    if (json !== kept.current.json) kept.current = { value, json };
  }
  return kept.current.value;
}

const hasSelection = () => !!window.getSelection()?.toString();

const isEmptySide = (html: string) => isBlankHtml(html) && !/<(?:input|iframe)\b/i.test(html);

/** Image masks are lifted by tapping; the app's own view does that for every card. */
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
  const wanted = useMemo(
    () => (autoPlay ? autoplayTokens({ tokens, isAnswerSide, replayq }) : []),
    [tokens, isAnswerSide, autoPlay, replayq],
  );
  const inView = useRef<typeof wanted>(undefined);
  useEffect(() => {
    const isBack = inView.current === wanted;
    inView.current = isInView ? wanted : undefined;
    if (!isInView) {
      for (const token of wanted) if (token.kind === "tts") void speaker.preload(token);
      return;
    }
    // Whoever comes back from the player, which lay over this page, still listens.
    if (wanted.length && (!isBack || queue.wasLastHeard())) void queue.play(wanted);
    return () => queue.stop();
  }, [queue, speaker, wanted, isInView]);
  return queue;
}
