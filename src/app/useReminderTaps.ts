import { useEffect } from "react";
import { useNavigator } from "../core/ui/navigator/navigatorProvider";
import { dailyCardPage } from "../features/study/pages";

/** A tap on the study reminder opens today's cards, unless a page is open that the learner would lose. */
export function useReminderTaps() {
  const navigator = useNavigator();
  useEffect(() => {
    const study = () => {
      if (navigator.getLayers().every(({ kind }) => kind === "mode")) void navigator.push(dailyCardPage, {});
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
