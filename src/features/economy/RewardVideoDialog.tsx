import { useEffect, useEffectEvent, useState } from "react";
import PlayIcon from "~icons/material-symbols/play-arrow-rounded";
import type { Text } from "../../core/text/Text";
import type { Navigator } from "../../core/ui/navigator/Navigator";
import { useText } from "../../core/ui/useText";
import { LayerTitle } from "../../core/ui/widgets/LayerTitle";
import { ProgressBar } from "../../core/ui/widgets/ProgressBar";
import { texts } from "./texts";

const lengthSeconds = 3;
/** How long the message about the reward is visible before the dialog closes. */
const lingerMs = 300;

interface RewardVideo {
  readonly badge: Text;
  readonly secondsLeft: (seconds: number) => Text;
  readonly title: Text;
  readonly detail: Text;
}

const defaultVideo: RewardVideo = {
  badge: texts.sponsored,
  secondsLeft: texts.secondsToReward,
  title: texts.videoTitle,
  detail: texts.videoDetail,
};

/** A short message by the app itself. The learner gets the reward only if they watch it to the end. */
function RewardVideoDialog({ video, onEnd }: { video: RewardVideo; onEnd: () => void }) {
  const say = useText();
  const [secondsLeft, setSecondsLeft] = useState(lengthSeconds);
  const end = useEffectEvent(onEnd);
  useEffect(() => {
    const timer = setTimeout(
      () => (secondsLeft > 0 ? setSecondsLeft(secondsLeft - 1) : end()),
      secondsLeft > 0 ? 1000 : lingerMs,
    );
    return () => clearTimeout(timer);
  }, [secondsLeft]);
  return (
    <div className="-m-5 flex min-h-95 flex-col items-center justify-between gap-4 rounded-[inherit] bg-[#0f172a] p-5 text-center text-white">
      <div className="flex w-full items-center justify-between gap-2 font-semibold text-xs">
        <span className="rounded-full bg-white/15 px-2.5 py-1">{say(video.badge)}</span>
        <span role="timer" className="rounded-full bg-amber px-2.5 py-1 text-[#0f172a] tabular-nums">
          {say(video.secondsLeft(secondsLeft))}
        </span>
      </div>
      <div className="flex flex-col items-center gap-3">
        <span className="flex size-16 items-center justify-center rounded-full bg-linear-to-br from-[#3b82f6] to-[#7c3aed] text-4xl">
          <PlayIcon />
        </span>
        <LayerTitle className="font-bold text-lg">{say(video.title)}</LayerTitle>
        <p className="max-w-64 text-balance text-sm text-white/75">{say(video.detail)}</p>
      </div>
      <div className="w-full">
        <ProgressBar
          label={say(video.title)}
          value={(lengthSeconds + 1 - secondsLeft) / lengthSeconds}
          className="mb-3 bg-white/15 *:bg-amber"
        />
        <p className="text-sm text-white/85">{say(secondsLeft > 0 ? texts.watchToEnd : texts.granting)}</p>
      </div>
    </div>
  );
}

/** Returns whether the learner has watched it to the end. */
export async function showRewardVideo(navigator: Navigator, video = defaultVideo): Promise<boolean> {
  const isWatched = await navigator.showDialog<boolean>(
    (close) => <RewardVideoDialog video={video} onEnd={() => close(true)} />,
    { isFirm: true },
  );
  return isWatched ?? false;
}
