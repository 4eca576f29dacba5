import { type ComponentType, createElement, type ReactNode, useEffect, useState } from "react";

interface Source {
  fetch: () => Promise<ComponentType>;
  /** What stands there meanwhile. */
  Waiting?: ComponentType;
  loaded?: ComponentType;
}

export interface FetchedComponent<Props extends object> {
  (props: Props): ReactNode;
  /** Ahead of time: it then shows as soon as it is asked for. */
  fetch(): Promise<unknown>;
}

/**
 * A component whose code is fetched when it is first shown. React's `lazy` would do it too, but it holds back for
 * 300 ms what has just arrived, and each page would come up empty.
 */
export function fetched<Props extends object>(
  load: () => Promise<ComponentType<Props>>,
  Waiting?: ComponentType,
): FetchedComponent<Props> {
  const source: Source = {
    Waiting,
    fetch: async () => {
      // Once more when that fails: a server that is started again is there in a moment.
      source.loaded ??= (await load().catch(() => pause(2000).then(load))) as ComponentType;
      return source.loaded;
    },
  };
  return Object.assign((props: Props) => createElement(Fetched, { source, props }), { fetch: source.fetch });
}

const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

function Fetched({ source, props }: { source: Source; props: object }) {
  const [Content, setContent] = useState(() => source.loaded);
  useEffect(() => {
    if (Content) return;
    source.fetch().then(
      (loaded) => setContent(() => loaded),
      (error) =>
        // Thrown while drawing, so that the nearest error boundary shows it.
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

/** Fetches what may be wanted next, one after the other, whenever nothing else is to do. */
export async function fetchAhead(fetches: readonly (() => Promise<unknown>)[]) {
  for (const fetch of fetches) {
    await idle();
    // Whoever opens it tries again, and hears of it.
    await fetch().catch(() => {});
  }
}
