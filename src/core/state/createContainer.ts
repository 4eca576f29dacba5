import { createStore } from "jotai/vanilla";
import type { Provided } from "./service";

/** Holds the values of all atoms. Each test creates its own, so that tests do not affect each other. */
export type Container = ReturnType<typeof createStore>;

export function createContainer(provided: readonly Provided[] = []): Container {
  const container = createStore();
  for (const provide of provided) provide(container);
  return container;
}
