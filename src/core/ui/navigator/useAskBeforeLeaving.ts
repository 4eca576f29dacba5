import { useEffect, useRef, useState } from "react";
import type { CloseLayer } from "./Navigator";
import { useNavigator } from "./navigatorProvider";
import { useClosePage } from "./useClosePage";

/**
 * Asks before the back button closes a page with unsaved input. If `ask` returns true, the page closes. The
 * returned function closes it without asking.
 */
export function useAskBeforeLeaving<Result = void>(
  isAsking: boolean,
  ask: () => Promise<boolean>,
): CloseLayer<Result> {
  const navigator = useNavigator();
  const close = useClosePage<Result>();
  const latestAsk = useRef(ask);
  latestAsk.current = ask;
  const stopAsking = useRef(() => {});
  const [timesStayed, setTimesStayed] = useState(0);

  // biome-ignore lint/correctness/useExhaustiveDependencies: asks again after the learner has stayed
  useEffect(() => {
    if (!isAsking) return undefined;
    let isWatching = true;
    const onLeave = async () => {
      if (!isWatching) return;
      isWatching = false;
      if (await latestAsk.current()) close();
      else setTimesStayed((times) => times + 1);
    };
    const endMode = navigator.enterMode(onLeave, { isInvisible: true });
    stopAsking.current = () => {
      isWatching = false;
      endMode();
    };
    return stopAsking.current;
  }, [isAsking, timesStayed, navigator, close]);

  return (result) => {
    stopAsking.current();
    close(result);
  };
}
