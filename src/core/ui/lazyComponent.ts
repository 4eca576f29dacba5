import { type ComponentType, createElement, type ReactNode, useEffect, useState } from "react";

interface Source {
  fetch: () => Promise<ComponentType>;
  /** Shown while the code is loading. */
  Waiting?: ComponentType;
  loaded?: ComponentType;
}

export interface LazyComponent<Props extends object> {
  (props: Props): ReactNode;
  /** Loads the code in advance, so that the component appears at once. */
  fetch(): Promise<unknown>;
}

/**
 * Lazy loading: a component whose code is loaded when it is first shown. React's `lazy` would delay the
 * loaded component by 300 ms, so that each page would appear empty.
 */
export function lazyComponent<Props extends object>(
  load: () => Promise<ComponentType<Props>>,
  Waiting?: ComponentType,
): LazyComponent<Props> {
  const source: Source = {
    Waiting,
    fetch: async () => {
      // Retries once, since a restarting server is back within seconds.
      source.loaded ??= (await load().catch(() => pause(2000).then(load))) as ComponentType;
      return source.loaded;
    },
  };
  return Object.assign((props: Props) => createElement(Lazy, { source, props }), { fetch: source.fetch });
}

const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

function Lazy({ source, props }: { source: Source; props: object }) {
  const [Content, setContent] = useState(() => source.loaded);
  useEffect(() => {
    if (Content) return;
    source.fetch().then(
      (loaded) => setContent(() => loaded),
      (error) =>
        // Thrown during rendering, so that the nearest error boundary catches it.
        setContent(() => {
          throw error;
        }),
    );
  }, [Content, source]);
  if (Content) return createElement(Content, props);
  return source.Waiting && createElement(source.Waiting);
}

const idle = () =>
  new Promise<unknown>((resolve) => {
    if ("requestIdleCallback" in globalThis) requestIdleCallback(resolve);
    else setTimeout(resolve, 200);
  });

/** Prefetches what may be needed next, one after the other, while the browser is idle. */
export async function prefetch(fetches: readonly (() => Promise<unknown>)[]) {
  for (const fetch of fetches) {
    await idle();
    // Errors are ignored here: opening the component loads it again, and shows them.
    await fetch().catch(() => {});
  }
}
