const controls = new Set<HTMLElement>();
const listeners = new Set<() => void>();

function notifyListeners() {
  for (const listener of listeners) listener();
}

/** A `ref` for controls at the bottom of the screen. Toasts appear above them. */
export function bottomControls(element: HTMLElement | null) {
  if (!element) return undefined;
  controls.add(element);
  const sizeObserver = new ResizeObserver(notifyListeners);
  sizeObserver.observe(element);
  notifyListeners();
  return () => {
    sizeObserver.disconnect();
    controls.delete(element);
    notifyListeners();
  };
}

/** How far the controls reach up from the bottom of the screen, in pixels, after their animations. */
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
