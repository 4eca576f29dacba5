import { useEffect, useState } from "react";
import { useAtomValue } from "../../../core/state/atom";
import { clockProvider } from "../../../core/state/services";
import { countDown } from "./countDown";

/** The whole seconds until a moment. Updates each second. */
export function useSecondsLeft(end: number): number {
  const clock = useAtomValue(clockProvider);
  const [left, setLeft] = useState(() => Math.ceil(Math.max(end - clock.now(), 0) / 1000));
  useEffect(
    () => countDown({ seconds: Math.max(end - clock.now(), 0) / 1000, clock, onSecond: setLeft }),
    [clock, end],
  );
  return left;
}
