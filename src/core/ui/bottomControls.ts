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

/** How far up from the bottom of the screen the controls reach. */
export function heightOfBottomControls(): number {
  const tops = [...controls].map((element) => element.getBoundingClientRect().top);
  return Math.max(0, ...tops.map((top) => window.innerHeight - Math.round(top)));
}

export function listenToBottomControls(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}
