import { useSyncExternalStore } from "react";
import { useAtomValue } from "../../core/state/atom";
import { sttModelManagerProvider } from "./sttModelManagerProvider";

export function useSttModels() {
  const manager = useAtomValue(sttModelManagerProvider);
  return { manager, state: useSyncExternalStore(manager.subscribe, manager.getState) };
}
