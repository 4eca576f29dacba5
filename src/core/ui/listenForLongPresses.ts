const holdMs = 550;
/** In pixels. A finger that moves further is dragging. */
const slop = 10;

/**
 * Most phones send a `contextmenu` event after a long press, and the screens listen to it. iPhones and iPads do not,
 * neither for a finger nor for a pen, so it is dispatched here. If a screen handles it, the click that follows is
 * suppressed.
 */
export function listenForLongPresses() {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let start = { x: 0, y: 0 };
  let wasHandled = false;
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
    wasHandled = false;
    if (pointerType === "mouse" || !isPrimary) return;
    start = { x: clientX, y: clientY };
    timer = setTimeout(() => {
      const press = new MouseEvent("contextmenu", { bubbles: true, cancelable: true, clientX, clientY });
      wasHandled = target?.dispatchEvent(press) === false;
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
    // Some phones send their own event later than this one.
    if (wasHandled) swallow(event);
  });
  on("click", (event) => {
    if (wasHandled && event.detail > 0) swallow(event);
    wasHandled = false;
  });
}
