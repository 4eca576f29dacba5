const holdMs = 550;
/** Further than a resting finger trembles. */
const slop = 10;

/**
 * Most phones report a long press as a `contextmenu` event, and our screens listen to that. iPhones don't report it at
 * all; there we send the event ourselves. A finger that was answered so does not also tap.
 */
export function listenForLongPresses() {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let start = { x: 0, y: 0 };
  let wasAnswered = false;
  const stop = () => clearTimeout(timer);
  const swallow = (event: Event) => {
    event.preventDefault();
    event.stopPropagation();
  };

  const on = <Name extends keyof WindowEventMap>(
    name: Name,
    listener: (event: WindowEventMap[Name]) => void,
  ) => window.addEventListener(name, listener, { capture: true });
  on("pointerdown", ({ target, pointerType, isPrimary, clientX, clientY }) => {
    stop();
    wasAnswered = false;
    if (pointerType !== "touch" || !isPrimary) return;
    start = { x: clientX, y: clientY };
    timer = setTimeout(() => {
      const press = new MouseEvent("contextmenu", { bubbles: true, cancelable: true, clientX, clientY });
      wasAnswered = target?.dispatchEvent(press) === false;
    }, holdMs);
  });
  on("pointermove", ({ clientX, clientY }) => {
    if (Math.hypot(clientX - start.x, clientY - start.y) > slop) stop();
  });
  on("pointerup", stop);
  on("pointercancel", stop);
  on("contextmenu", (event) => {
    if (!event.isTrusted) return;
    stop();
    // A phone that waits longer than we did.
    if (wasAnswered) swallow(event);
  });
  on("click", (event) => {
    if (wasAnswered && event.detail > 0) swallow(event);
    wasAnswered = false;
  });
}
