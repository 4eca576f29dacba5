import { useEffect, useEffectEvent } from "react";
import { useNavigator } from "./navigatorProvider";

/**
 * While a page shows something in its place, such as a menu, the back button closes that instead of the page.
 */
export function useBackHandler(isOn: boolean, onEnd: () => void) {
  const navigator = useNavigator();
  const end = useEffectEvent(onEnd);
  useEffect(() => (isOn ? navigator.enterMode(() => end()) : undefined), [isOn, navigator]);
}
