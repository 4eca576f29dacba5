import { useAtomValue } from "../../state/atom";
import { service } from "../../state/service";
import { ConfirmDialog } from "./ConfirmDialog";
import { Navigator } from "./Navigator";

/** The app's navigator. As a service, it is also available outside of components. */
export const navigatorProvider = service(
  "navigatorProvider",
  () => new Navigator((question, close) => <ConfirmDialog question={question} onAnswer={close} />),
);

export function useNavigator(): Navigator {
  return useAtomValue(navigatorProvider);
}
