import { useEffect, useEffectEvent } from "react";
import { useNavigator } from "./navigatorProvider";

/** While a page shows something in its own place, such as a menu, the back button ends that and not the page. */
export function useMode(isOn: boolean, onEnd: () => void) {
  const navigator = useNavigator();
  const end = useEffectEvent(onEnd);
  useEffect(() => (isOn ? navigator.enterMode(() => end()) : undefined), [isOn, navigator]);
}
