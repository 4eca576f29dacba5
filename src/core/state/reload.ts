import type { Container } from "./createContainer";
import type { LoadedAtom } from "./loaded";

/** Fetches all of that again, and waits until it is there or has failed. */
export async function reload(container: Container, sources: readonly LoadedAtom<unknown>[]): Promise<void> {
  for (const source of sources) container.set(source);
  await Promise.all(sources.map((source) => settled(container, source)));
}

function settled(container: Container, source: LoadedAtom<unknown>): Promise<void> {
  return new Promise((resolve) => {
    const look = () => {
      if (container.get(source).isLoading) return;
      stop();
      resolve();
    };
    const stop = container.sub(source, look);
    look();
  });
}
