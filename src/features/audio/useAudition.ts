import { useEffect, useRef, useState } from "react";
import { AppLogger } from "../../core/AppLogger";
import { AppToast } from "../../core/ui/AppToast";
import { requestAudioFocus } from "../../platform/audioFocus";
import { texts } from "./texts";

/** Plays samples of voices, one at a time. A second tap stops the sample, and so does leaving the page. */
export function useAudition(onFail = () => AppToast.error(texts.auditionFailed)) {
  const [speaking, setSpeaking] = useState<string>();
  const run = useRef<AbortController>(undefined);
  useEffect(
    () => () => {
      run.current?.abort();
      setSpeaking(undefined);
    },
    [],
  );

  async function toggle(voice: string, speak: (signal: AbortSignal) => Promise<unknown>) {
    run.current?.abort();
    if (speaking === voice) return setSpeaking(undefined);
    const own = new AbortController();
    run.current = own;
    setSpeaking(voice);
    requestAudioFocus(() => own.abort());
    try {
      await speak(own.signal);
    } catch (error) {
      AppLogger.warning(`[Audition] The voice ${voice} failed`, error);
      if (!own.signal.aborted) onFail();
    }
    if (run.current === own) setSpeaking(undefined);
  }

  return { speaking, toggle };
}
