/*
 * Builds a page from a card's HTML, tokens and CSS and shows it in a sandboxed frame, or shows
 * `children` when there is no page to show. An effect builds the page asynchronously, and again
 * whenever an input changes, including `mayRun`, which decides whether scripts stay in. The
 * learner's actions come back through callbacks: a pressed sound button arrives as an index into
 * `page.playables`, and the numbers of the playing buttons go down to the frame. The options of a
 * choice question are split off and drawn natively below it.
 */
import { type ReactNode, useCallback, useEffect, useMemo, useState, useSyncExternalStore } from "react";
import { AppLogger } from "../../../../core/AppLogger";
import { useAtomValue, useSetAtom } from "../../../../core/state/atom";
import { mediaStoreProvider } from "../../../../core/state/services";
import { AppToast } from "../../../../core/ui/AppToast";
import { useText } from "../../../../core/ui/useText";
import type { MediaStore } from "../../../../platform/MediaStore";
import { AnkiTokenStreamParser } from "../../AnkiTokenStreamParser";
import type { ChoiceGroupContentToken, ContentToken, FlowToken } from "../../contentTokens";
import type { AutoplayQueue } from "../media/AutoplayQueue";
import { useCardSide } from "../media/CardSideContext";
import { readMedia } from "../media/mediaUrls";
import { texts as mediaTexts } from "../media/texts";
import { CardTokens } from "../native/CardTokens";
import { texts as nativeTexts } from "../native/texts";
import { blockedScriptsProvider } from "./BlockedScripts";
import { buildCardPage, type CardPage, type CardPageSource } from "./buildCardPage";
import { CardFrame } from "./CardFrame";
import { openWebPage } from "./openWebPage";
import { useRootAppearance } from "./useRootAppearance";

interface CardPageViewProps extends Omit<PageInput, "mayRun"> {
  onTap?: () => void;
  /** Shown instead if the page cannot be built. */
  children: ReactNode;
}

/** Shows a card as a page. The options of a choice question are below it, and look as on every card. */
export function CardPageView({ html, tokens, css, cardOrdinal, onTap, children }: CardPageViewProps) {
  const say = useText();
  const { isAnswerSide, onTypedAnswer, onCheckAnswer, player } = useCardSide();
  const openLink = useSetAtom(openWebPage);
  // Turns false when a page with scripts is lost. Nothing here sets it back, so this view then
  // builds its pages without scripts until it is mounted anew.
  const [runsScripts, setRunsScripts] = useState(true);
  const blocked = useAtomValue(blockedScriptsProvider);
  const areFramesAway = useSyncExternalStore(blocked.subscribe, blocked.areFramesAway);
  // The effect in `useCardPage` depends on this function, so it must keep its identity between
  // renders: otherwise each finished page would render, and so start the next build. When
  // `areFramesAway` changes, the new identity is needed, because the page is then built again.
  const mayRun = useCallback(
    (scripts: string) => runsScripts && !areFramesAway && blocked.mayRun(scripts),
    [runsScripts, areFramesAway, blocked],
  );
  const page = useCardPage({ html, tokens, css, cardOrdinal, mayRun });
  const [height, setHeight] = useState<number>();
  // Not `undefined`, which the page is while it is built.
  const [lostPage, setLostPage] = useState<CardPage | null>(null);
  const playing = usePlayingNumbers(page, player);
  const choice = choiceOf(tokens);
  const choiceTokens = useMemo(() => choice && [choice], [choice]);
  const play = (index: number) => {
    // The index comes from a message of the frame and may be out of range: with two playables, 5
    // finds no token and is ignored.
    const token = page?.playables[index];
    if (!token) return;
    if (playing.includes(index)) player?.stop();
    else void player?.play([token], () => AppToast.error(mediaTexts.soundFailed));
  };
  if (page === null || page === lostPage) return children;
  // Asks `blocked` again, although the build has applied `mayRun`: until the next build ends,
  // `page` is still the old one, whose scripts may have been blocked since.
  const frame = page && !areFramesAway && blocked.mayRun(page.scripts) && (
    <CardFrame
      key={page.html}
      page={page}
      title={say(isAnswerSide ? nativeTexts.answer : nativeTexts.question)}
      playing={playing}
      onTap={onTap}
      onTyped={onTypedAnswer}
      onCheck={onCheckAnswer}
      onPlay={play}
      onLink={openLink}
      onHeight={setHeight}
      onLost={() => (page.scripts ? setRunsScripts(false) : setLostPage(page))}
    />
  );
  // Above a choice, the frame gets the height that it reports, but at most 55 percent, which is
  // also its height until the first report.
  if (!choiceTokens) return frame;
  return (
    <div className="flex h-full flex-col">
      <div className="max-h-[55%] shrink-0" style={{ height: height ?? "55%" }}>
        {frame}
      </div>
      <div className="card-view min-h-0 flex-1 overflow-y-auto px-4 pb-4 text-ink text-lg">
        <CardTokens tokens={choiceTokens} />
      </div>
    </div>
  );
}

const choiceOf = (tokens: readonly ContentToken[]): ChoiceGroupContentToken | undefined =>
  tokens.find((token) => token.kind === "choiceGroup");

/**
 * One constant function, because `useSyncExternalStore` subscribes anew whenever it gets a
 * different one.
 */
const noSubscription = () => () => {};

/**
 * The numbers of the page's buttons that are playing. Compares sources, because the queue and the page have
 * parsed the card separately and have different token objects.
 */
function usePlayingNumbers(page: CardPage | null | undefined, player: AutoplayQueue | undefined): number[] {
  const active = useSyncExternalStore(player?.subscribe ?? noSubscription, () => player?.activeToken());
  if (!active || !page) return [];
  // Buttons with the same source all count: for the sources a, b, a and an active a, the result is
  // [0, 2].
  return page.playables.flatMap((token, index) => (token.source === active.source ? [index] : []));
}

interface PageInput {
  html: string;
  tokens: readonly ContentToken[];
  css: string;
  cardOrdinal: number;
  mayRun: (scripts: string) => boolean;
}

/** `undefined` while the page is built, `null` if that has failed. */
function useCardPage({ html, tokens, css, cardOrdinal, mayRun }: PageInput): CardPage | null | undefined {
  const { isAnswerSide, hasAnswerBar } = useCardSide();
  const mediaStore = useAtomValue(mediaStoreProvider);
  const appearance = useRootAppearance();
  // Not reset when the inputs change, so the previous page is returned until the next one is
  // ready.
  const [page, setPage] = useState<CardPage | null>();
  useEffect(() => {
    // Each run of the effect has its own flag. If an input changes while files are still being
    // read, the cleanup clears it, and the late result cannot replace a newer page.
    let isCurrent = true;
    preparePage(
      {
        tokens: pageTokens(html, tokens),
        css,
        cardOrdinal,
        isAnswerSide,
        hasAnswerBar,
        mayRun,
        ...appearance,
      },
      mediaStore,
    )
      .catch((error) => {
        AppLogger.error("[CardPage] The page cannot be built; the card is drawn natively", error);
        return null;
      })
      .then((next) => isCurrent && setPage(next));
    return () => {
      isCurrent = false;
    };
  }, [html, tokens, css, cardOrdinal, isAnswerSide, hasAnswerBar, appearance, mediaStore, mayRun]);
  return page;
}

/** Leaves out the options of a choice question, which are not part of the page. */
function pageTokens(html: string, tokens: readonly ContentToken[]): readonly FlowToken[] {
  return choiceOf(tokens)
    ? tokens.filter((token): token is FlowToken => token.kind === "text" || "source" in token)
    : AnkiTokenStreamParser.parse(html);
}

async function preparePage(source: Omit<CardPageSource, "readFile">, mediaStore: MediaStore) {
  // Only a card with a LaTeX token loads the formula module; for others, both formula fields are
  // `undefined`. A failed import ends in the `catch` of `useCardPage`.
  const hasFormula = source.tokens.some((token) => token.kind === "math" && token.latex);
  const formulas = hasFormula ? await import("./frameFormulas") : undefined;
  return buildCardPage({
    ...source,
    formulaCss: await formulas?.formulaStyles(),
    renderFormula: formulas?.renderFormula,
    readFile: (reference) => readMedia(mediaStore, reference),
  });
}
