import { useEffect } from "react";
import { useNavigator } from "../core/ui/navigator/navigatorProvider";
import { gamePage } from "../features/game/pages";
import { dailyCardPage } from "../features/study/pages";

const busyPages: readonly (string | undefined)[] = [dailyCardPage.name, gamePage.name];

/**
 * Opens today's cards when the learner taps the study reminder, unless a session or a game is open. Call it
 * in the root component, since the effects of home do not run while a page covers it.
 */
export function useReminderTaps() {
  const navigator = useNavigator();
  useEffect(() => {
    const study = () => {
      const isBusy = navigator
        .getLayers()
        .some(({ isOpen, page }) => isOpen && busyPages.includes(page?.name));
      if (!isBusy) void navigator.push(dailyCardPage, {});
    };
    const listen = ({ data }: MessageEvent) => data === "study" && study();
    window.navigator.serviceWorker?.addEventListener("message", listen);
    if (new URLSearchParams(location.search).has("study")) {
      history.replaceState(history.state, "", location.pathname);
      study();
    }
    return () => window.navigator.serviceWorker?.removeEventListener("message", listen);
  }, [navigator]);
}
