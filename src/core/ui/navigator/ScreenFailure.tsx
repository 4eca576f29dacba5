import { commonTexts } from "../commonTexts";
import { useText } from "../useText";
import { ErrorView } from "../widgets/ErrorView";

/** Shown if a screen failed to load or render. Only a reload of the app requests its code again. */
export function ScreenFailure() {
  const say = useText();
  return <ErrorView error={say(commonTexts.screenFailed)} onRetry={() => location.reload()} />;
}
