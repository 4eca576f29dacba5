import { commonTexts } from "../commonTexts";
import { useText } from "../useText";
import { ErrorView } from "../widgets/ErrorView";

/** In the place of a screen that could not be fetched or drawn. Only a new start asks for its code again. */
export function ScreenFailure() {
  const say = useText();
  return <ErrorView error={say(commonTexts.screenFailed)} onRetry={() => location.reload()} />;
}
