import { type ReactNode, useEffect, useRef, useState } from "react";
import CloseIcon from "~icons/material-symbols/close-rounded";
import SequenceIcon from "~icons/material-symbols/format-list-numbered-rounded";
import SilentIcon from "~icons/material-symbols/music-off-rounded";
import PlaylistIcon from "~icons/material-symbols/playlist-play-rounded";
import LoopOneIcon from "~icons/material-symbols/repeat-one-rounded";
import LoopAllIcon from "~icons/material-symbols/repeat-rounded";
import ShuffleIcon from "~icons/material-symbols/shuffle-rounded";
import NextIcon from "~icons/material-symbols/skip-next-rounded";
import PreviousIcon from "~icons/material-symbols/skip-previous-rounded";
import CardIcon from "~icons/material-symbols/style-outline-rounded";
import TuneIcon from "~icons/material-symbols/tune-rounded";
import { AppLogger } from "../../../core/AppLogger";
import type { DeckId } from "../../../core/db/ids";
import { heardCardPrice } from "../../../core/net/contract/prices";
import { useAtomValue, useSetAtom } from "../../../core/state/atom";
import { AppToast } from "../../../core/ui/AppToast";
import { commonTexts } from "../../../core/ui/commonTexts";
import { useNavigator } from "../../../core/ui/navigator/navigatorProvider";
import { Page } from "../../../core/ui/navigator/Page";
import { useClosePage } from "../../../core/ui/navigator/useClosePage";
import { useOnOpen } from "../../../core/ui/useOnOpen";
import { useText } from "../../../core/ui/useText";
import { EmptyState } from "../../../core/ui/widgets/EmptyState";
import { IconButton } from "../../../core/ui/widgets/IconButton";
import { Slider } from "../../../core/ui/widgets/Slider";
import { showVoiceSettingsSheet } from "../../audio/showVoiceSettingsSheet";
import { ttsChannelModeProvider } from "../../audio/speechSettings";
import { voiceSettingsProvider } from "../../audio/voices";
import { cardDetailPage } from "../../browser/pages";
import { showGemShortageDialog } from "../../economy/GemShortageDialog";
import { type CardsToHear, playlistPage } from "../pages";
import type { CardAudioPlayer, PlayMode } from "./CardAudioPlayer";
import { listeningProvider } from "./listeningProvider";
import { listenToCards, listenToDeck } from "./listenToCards";
import { ReadAloudCardFace } from "./ReadAloudCardFace";
import { ReadAloudContentCard } from "./ReadAloudContentCard";
import { ReadAloudPlayButton } from "./ReadAloudPlayButton";
import { texts } from "./texts";
import { useCardAudio } from "./useCardAudio";

const modeIcons: Record<PlayMode, ReactNode> = {
  sequence: <SequenceIcon />,
  loopAll: <LoopAllIcon />,
  loopOne: <LoopOneIcon />,
  shuffle: <ShuffleIcon />,
};

/** Reads the cards of a deck aloud. They continue to play when the page is closed. */
export function MusicPlayerPage({ deckId, cards }: { deckId?: DeckId; cards?: CardsToHear }) {
  const player = useAtomValue(listeningProvider);
  const listen = useSetAtom(listenToDeck);
  const hear = useSetAtom(listenToCards);
  const [isReady, setReady] = useState(deckId === undefined && !cards);
  useOnOpen(() => {
    if (cards) {
      hear(cards);
      setReady(true);
    }
    if (deckId === undefined) return;
    listen(deckId)
      .catch((error) => {
        AppLogger.error("[MusicPlayerPage] the deck cannot be read", error);
        AppToast.error(commonTexts.loadFailed);
      })
      .finally(() => setReady(true));
  });
  if (!isReady) return <Page>{undefined}</Page>;
  return player ? <Player player={player} /> : <NothingToPlay />;
}

function NothingToPlay() {
  const say = useText();
  return (
    <Page title={say(texts.cardReading)}>
      <EmptyState icon={<SilentIcon />} title={say(texts.nothingToPlay)} />
    </Page>
  );
}

function Player({ player }: { player: CardAudioPlayer }) {
  const say = useText();
  const navigator = useNavigator();
  const close = useClosePage();
  const {
    title,
    playlist,
    currentIndex,
    track,
    segmentIndex,
    isPlaying,
    mode,
    error,
    needsGem,
    isWaiting,
    ...progress
  } = useCardAudio(player);
  const isGemDialogOpen = useRef(false);
  useEffect(() => {
    if (!needsGem) return;
    player.clearGemPrompt();
    // With the phone in a pocket, each key of the headphones tries again, and would open another dialog.
    if (isGemDialogOpen.current) return;
    isGemDialogOpen.current = true;
    showGemShortageDialog(navigator, { neededGems: heardCardPrice }).then((isRefilled) => {
      isGemDialogOpen.current = false;
      if (isRefilled) player.resume();
    });
  }, [needsGem, navigator, player]);
  const voiceMode = useAtomValue(ttsChannelModeProvider);
  const [soughtMs, setSoughtMs] = useState<number>();
  if (playlist.length === 0) return <NothingToPlay />;

  const segment = track?.segments[segmentIndex];
  const { positionMs, durationMs } = progress;
  return (
    <Page
      title={title || say(texts.cardReading)}
      actions={
        <>
          <IconButton
            icon={<TuneIcon />}
            label={say(texts.voiceSettings)}
            onClick={() => showVoiceSettingsSheet(navigator)}
          />
          <IconButton
            icon={<CloseIcon />}
            label={say(texts.exit)}
            onClick={() => {
              close();
              player.close();
            }}
          />
        </>
      }
    >
      <div className="mx-auto flex max-w-96 flex-col items-center gap-4 pt-6">
        {/* A new element for each card. If the old one flipped back, it would reveal the next answer. */}
        <ReadAloudCardFace
          key={track?.cardId}
          isPlaying={isPlaying}
          frontText={track?.frontText ?? ""}
          backText={track?.backText ?? ""}
          spokenText={segment?.kind === "speech" ? segment.text : ""}
          readingBack={segment?.isBackSide ?? false}
          inPause={segment?.kind === "pause"}
        />
        <div className="flex w-full items-center justify-between">
          <span className="text-muted text-sm">
            {say(texts.cardOf({ place: currentIndex + 1, count: playlist.length }))}
          </span>
          <IconButton
            icon={<CardIcon />}
            label={say(texts.cardDetail)}
            onClick={() =>
              navigator.push(cardDetailPage, { cardId: playlist[currentIndex]!, query: { searchText: "" } })
            }
          />
        </div>
        {error ? (
          <div role="alert" className="w-full rounded-2xl bg-danger-soft px-4 py-3 text-danger text-sm">
            <p>{say(error)}</p>
            {error === texts.gemNeeded && <OwnVoiceButton onChosen={player.resume} />}
          </div>
        ) : (
          <div className="-mt-4 w-full">
            <Slider
              label={say(texts.position)}
              value={Math.min(soughtMs ?? positionMs, durationMs)}
              min={0}
              max={Math.max(durationMs, 1)}
              onChange={setSoughtMs}
              onEnd={(milliseconds) => {
                player.seekTo(milliseconds);
                setSoughtMs(undefined);
              }}
            />
            <div className="flex justify-between px-3 text-muted text-xs tabular-nums">
              <span>{formatPlayerTime(soughtMs ?? positionMs)}</span>
              {isWaiting && (
                <span role="status" className="animate-[home-in_200ms_1s_both]">
                  {say(texts.fetchingVoice)}
                </span>
              )}
              <span>{formatPlayerTime(durationMs)}</span>
            </div>
          </div>
        )}
        <div className="flex w-full items-center justify-between">
          <IconButton
            icon={modeIcons[mode]}
            label={say(texts[mode])}
            className={mode === "sequence" ? "text-muted" : "text-brand"}
            onClick={() => AppToast.info(texts.switchedTo(texts[player.cyclePlayMode()]))}
          />
          <IconButton
            icon={<PreviousIcon className="text-3xl" />}
            label={say(texts.previousCard)}
            onClick={player.previous}
          />
          <ReadAloudPlayButton isPlaying={isPlaying} onTap={player.togglePlay} />
          <IconButton
            icon={<NextIcon className="text-3xl" />}
            label={say(texts.nextCard)}
            onClick={player.next}
          />
          <IconButton
            icon={<PlaylistIcon />}
            label={say(texts.playlist)}
            className="text-muted"
            onClick={() => navigator.push(playlistPage)}
          />
        </div>
        {track && <ReadAloudContentCard segments={track.segments} index={segmentIndex} />}
        {voiceMode !== "system" && (
          <p className="text-balance text-center text-muted text-xs">
            {say(texts.onlinePrice(heardCardPrice))}
          </p>
        )}
      </div>
    </Page>
  );
}

/** Switches to the phone's own voice, which is free. */
function OwnVoiceButton({ onChosen }: { onChosen: () => void }) {
  const say = useText();
  const { system } = useAtomValue(voiceSettingsProvider);
  const setMode = useSetAtom(ttsChannelModeProvider);
  if (!system?.languages.length) return null;
  const choose = () => {
    setMode("system");
    onChosen();
  };
  return (
    <button type="button" className="min-h-11 font-bold" onClick={choose}>
      {say(texts.useOwnVoice)}
    </button>
  );
}

function formatPlayerTime(milliseconds: number): string {
  const seconds = Math.floor(milliseconds / 1000);
  return [Math.floor(seconds / 60), seconds % 60].map((part) => String(part).padStart(2, "0")).join(":");
}
