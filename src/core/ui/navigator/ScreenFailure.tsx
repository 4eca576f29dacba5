import { AppToast } from "../AppToast";
import { commonTexts } from "../commonTexts";
import { useText } from "../useText";
import { ErrorView } from "../widgets/ErrorView";

/**
 * Reloads the app, since nothing else requests a screen's code again. During a first visit, some files may still be
 * missing: without a network, the browser's error page would replace the app until the network returns.
 */
async function reloadIfPossible() {
  const response = await fetch(import.meta.env.BASE_URL, { signal: AbortSignal.timeout(10_000) }).catch(
    () => undefined,
  );
  if (response?.ok) location.reload();
  else AppToast.error(commonTexts.screenOffline);
}

/** Shown if a screen failed to load or render. */
export function ScreenFailure() {
  const say = useText();
  return <ErrorView error={say(commonTexts.screenFailed)} onRetry={reloadIfPossible} />;
}
