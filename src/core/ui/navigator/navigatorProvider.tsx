import { useAtomValue } from "../../state/atom";
import { service } from "../../state/service";
import { ConfirmDialog } from "./ConfirmDialog";
import { Navigator } from "./Navigator";

/** The app's one navigator; services without a screen of their own reach it too. */
export const navigatorProvider = service(
  "navigatorProvider",
  () => new Navigator((question, close) => <ConfirmDialog question={question} onAnswer={close} />),
);

export function useNavigator(): Navigator {
  return useAtomValue(navigatorProvider);
}
