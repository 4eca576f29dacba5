import { useEffect } from "react";
import { useNavigator } from "../core/ui/navigator/navigatorProvider";
import { gamePage } from "../features/game/pages";
import { dailyCardPage } from "../features/study/pages";

const busyPages: readonly (string | undefined)[] = [dailyCardPage.name, gamePage.name];

/**
 * A tap on the study reminder opens today's cards, over whatever is open. Only a session or a game goes on instead. For the
 * root: home hears nothing while a page lies over it.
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
