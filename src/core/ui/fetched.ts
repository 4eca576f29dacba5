import { type ComponentType, createElement, useEffect, useState } from "react";

interface Source {
  load: () => Promise<ComponentType>;
  loaded?: ComponentType;
}

/**
 * A component whose code is fetched when it is first shown. React's `lazy` would do it too, but it holds back for
 * 300 ms what has just arrived, and each page would come up empty.
 */
export function fetched<Props extends object>(
  load: () => Promise<ComponentType<Props>>,
): ComponentType<Props> {
  const source = { load } as Source;
  return (props) => createElement(Fetched, { source, props });
}

function Fetched({ source, props }: { source: Source; props: object }) {
  const [Content, setContent] = useState(() => source.loaded);
  useEffect(() => {
    if (Content) return;
    source.load().then(
      (loaded) => {
        source.loaded = loaded;
        setContent(() => loaded);
      },
      (error) =>
        // Thrown while drawing, so that the nearest error boundary shows it.
        setContent(() => {
          throw error;
        }),
    );
  }, [Content, source]);
  return Content && createElement(Content, props);
}
