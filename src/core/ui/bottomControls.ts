const controls = new Set<HTMLElement>();
const listeners = new Set<() => void>();

function changed() {
  for (const listener of listeners) listener();
}

/** The `ref` of what stands at the bottom of the screen to be tapped. Messages appear above it. */
export function bottomControls(element: HTMLElement | null) {
  if (!element) return undefined;
  controls.add(element);
  const resizing = new ResizeObserver(changed);
  resizing.observe(element);
  changed();
  return () => {
    resizing.disconnect();
    controls.delete(element);
    changed();
  };
}

/** How far up from the bottom of the screen the controls reach, once they have come to rest. */
export function heightOfBottomControls(): number {
  return Math.max(0, ...[...controls].map((element) => window.innerHeight - restingTop(element)));
}

function restingTop(element: HTMLElement): number {
  const { offsetTop, offsetParent } = element;
  return offsetTop + (offsetParent instanceof HTMLElement ? restingTop(offsetParent) : 0);
}

export function listenToBottomControls(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}
