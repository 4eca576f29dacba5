import type { Atom } from "./atom";
import type { Container } from "./createContainer";
import type { Loaded, LoadedAtom } from "./loaded";

/** Reloads the data, and waits until all of it has loaded or failed. */
export async function reload(container: Container, sources: readonly LoadedAtom<unknown>[]): Promise<void> {
  for (const source of sources) container.set(source);
  await settled(container, sources);
}

/** Waits until none of the data is loading. */
export const settled = (container: Container, sources: readonly Atom<Loaded<unknown>>[]) =>
  Promise.all(sources.map((source) => settle(container, source)));

function settle(container: Container, source: Atom<Loaded<unknown>>): Promise<void> {
  return new Promise((resolve) => {
    const check = () => {
      if (container.get(source).isLoading) return;
      stop();
      resolve();
    };
    const stop = container.sub(source, check);
    check();
  });
}
