import { type ReactNode, useEffect, useMemo } from "react";
import { useAtomValue } from "../../../../core/state/atom";
import { ttsServiceProvider } from "../../../audio/TtsService";
import { AutoplayQueue } from "./AutoplayQueue";
import { CardSideContext, quietSide } from "./CardSideContext";
import { cardSoundProvider } from "./cardSound";

/** Lets the learner play the sounds in `children`, one at a time. */
export function PlayableSounds({ children }: { children: ReactNode }) {
  const sound = useAtomValue(cardSoundProvider);
  const speaker = useAtomValue(ttsServiceProvider);
  const player = useMemo(() => new AutoplayQueue(sound, speaker), [sound, speaker]);
  useEffect(() => () => player.stop(), [player]);
  const side = useMemo(() => ({ ...quietSide, player }), [player]);
  return <CardSideContext value={side}>{children}</CardSideContext>;
}
