import { createStore } from "jotai/vanilla";
import type { Provided } from "./service";

/** Holds the value of every atom of a running app; a test makes its own, so nothing leaks into the next one. */
export type Container = ReturnType<typeof createStore>;

export function createContainer(provided: readonly Provided[] = []): Container {
  const container = createStore();
  for (const provide of provided) provide(container);
  return container;
}
