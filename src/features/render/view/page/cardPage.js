// Runs in the sandboxed frame, together with the deck's scripts. Communicates with the app only by messages.
(() => {
  // The deck's scripts may replace any function that they can reach. So the originals that report the
  // learner's input are saved before those scripts run.
  const { bind, call } = Function.prototype;
  const original = (of, name) => {
    const { get, value } = Object.getOwnPropertyDescriptor(of, name);
    return bind.call(call, get ?? value);
  };
  const sourceOf = original(MessageEvent.prototype, "source");
  const portsOf = original(MessageEvent.prototype, "ports");
  const dataOf = original(MessageEvent.prototype, "data");
  const stopPropagation = original(Event.prototype, "stopImmediatePropagation");
  const sendTo = original(MessagePort.prototype, "postMessage");
  const keyOf = original(KeyboardEvent.prototype, "key");
  const coordinateReaders = ["screenX", "screenY"].map((name) => original(MouseEvent.prototype, name));
  const app = parent;
  let inputPort;
  /** Reports the learner's input to the app. Scripts have no access to the port, so they cannot forge it. */
  const reportInput = (event, message) => inputPort && event.isTrusted && sendTo(inputPort, message);

  // A page without an origin has no storage, and scripts that save settings there would fail at once.
  // `sessionStorage` stays unavailable: where it exists, scripts expect the answer side to find what the
  // question side has saved.
  const storedItems = new Map();
  Object.defineProperty(window, "localStorage", {
    value: {
      getItem: (key) => storedItems.get(`${key}`) ?? null,
      setItem: (key, value) => void storedItems.set(`${key}`, `${value}`),
      removeItem: (key) => void storedItems.delete(`${key}`),
      clear: () => storedItems.clear(),
    },
  });

  // Each change of the URL's hash would add a history entry, which would take one press of the back button.
  // So the deck's scripts get this object instead of `location`.
  const pageHash = {
    get hash() {
      return location.hash;
    },
    set hash(hash) {
      const next = `#${`${hash}`.replace(/^#/, "")}`;
      if (next === location.hash) return;
      history.replaceState(history.state, "", `about:srcdoc${next}`);
      document.getElementById(decodeURIComponent(next.slice(1)))?.scrollIntoView();
      setTimeout(() => dispatchEvent(new HashChangeEvent("hashchange")));
    },
  };
  Object.defineProperty(window, "cardPlace", { value: pageHash });
  addEventListener("hashchange", ({ isTrusted }) => isTrusted && sendToApp({ type: "step" }));

  const root = document.documentElement;
  const side = () => document.querySelector(".card-side");
  const sendToApp = (message) => app.postMessage(message, "*");

  // The policy only allows scripts that came with the card. What these add to the page is started here.
  const runHandler = (element, name) => {
    const code = element.getAttribute(name);
    try {
      element[name] = code && new Function("event", `with (document) with (this) {\n${code}\n}`);
    } catch (error) {
      console.warn(error);
    }
  };
  function activate(element) {
    for (const { name } of element.attributes) if (name.startsWith("on")) runHandler(element, name);
    if (element.matches("script:not([data-runs])")) {
      element.dataset.runs = "";
      if (element.text && /^(|module|.*javascript)$/i.test(element.type)) setTimeout(element.text);
    }
    const reference = element.getAttribute("src");
    if (!reference || /^\s*(data|blob):/i.test(reference)) return;
    element.dataset.media = reference;
    element.removeAttribute("src");
    sendToApp({ type: "media", names: [reference] });
  }
  new MutationObserver((changes) => {
    for (const { type, target, attributeName, addedNodes } of changes) {
      if (type === "attributes") {
        if (attributeName.startsWith("on")) runHandler(target, attributeName);
        else if (attributeName === "src") activate(target);
      }
      for (const node of addedNodes) {
        if (node.nodeType !== Node.ELEMENT_NODE) continue;
        for (const element of [node, ...node.querySelectorAll("*")]) activate(element);
      }
    }
  }).observe(document, { childList: true, subtree: true, attributes: true });

  function scrollToAnswer() {
    const answer = document.querySelector(
      ".choice-correct-badge, .choice-answer-key, .fc-answer-container, .slot-meaning-block, #answer",
    );
    const top = answer?.getBoundingClientRect().top;
    if (top > innerHeight * 0.55) scrollBy({ top: top - innerHeight * 0.15, behavior: "smooth" });
  }

  // Cards cannot be scrolled sideways, however wide their author made them.
  function keepWithinScreen() {
    for (const { classList } of document.querySelectorAll(".is-too-wide")) classList.remove("is-too-wide");
    if (root.scrollWidth <= innerWidth) return;
    for (const { classList } of [document.body, side()]) classList.add("is-too-wide");
    const availableWidth = side().firstElementChild?.clientWidth;
    const wide = [...side().querySelectorAll("*")].filter(({ offsetWidth }) => offsetWidth > availableWidth);
    for (const { classList } of wide) classList.add("is-too-wide");
  }

  // A card that is slightly too long is scaled down to fit. A longer one scrolls and keeps its size.
  const textScale = Number(root.dataset.textScale);
  const smallestFit = 0.75;
  function fitToScreen() {
    // Measured at full size. Scaled down, lines break differently, and the size would never settle.
    document.body.style.zoom = textScale;
    for (const drawing of side().querySelectorAll("svg:not(.katex svg)"))
      markFigure(drawing, drawing.clientWidth);
    keepWithinScreen();
    const { height } = side().getBoundingClientRect();
    const fit = innerHeight / height;
    if (fit < 1 && fit >= smallestFit) document.body.style.zoom = textScale * fit;
    sendToApp({ type: "height", height });
    setTouchAction();
  }

  // If the card can scroll, the browser handles vertical swipes. All others belong to the app.
  function setTouchAction() {
    root.style.touchAction = root.scrollHeight > innerHeight + 1 ? "pan-y" : "none";
  }

  function addMedia(files) {
    for (const [name, blob] of files) {
      const url = blob && URL.createObjectURL(blob);
      for (const element of document.querySelectorAll(`[data-media="${CSS.escape(name)}"]`)) {
        if (element.matches("script")) {
          if (blob) blob.text().then((text) => setTimeout(text));
          setTimeout(() => element.dispatchEvent(new Event(blob ? "load" : "error")), 50);
        } else if (url) element.src = url;
        else
          element.replaceWith(
            Object.assign(document.createElement("span"), { className: "card-missing", textContent: name }),
          );
      }
    }
  }

  // In pixels. Smaller pictures are signs within the text.
  const maxSignWidth = 96;
  // Some cards place pictures over others, for example as masks.
  const isLaidOver = (element) =>
    element !== null &&
    (/absolute|fixed/.test(getComputedStyle(element).position) || isLaidOver(element.parentElement));
  const markFigure = (picture, width) =>
    picture.classList?.toggle("is-figure", width > maxSignWidth && !isLaidOver(picture));
  document.addEventListener("load", ({ target }) => markFigure(target, target.naturalWidth), {
    capture: true,
  });

  function markPlaying(indexes) {
    for (const button of document.querySelectorAll("[data-play]")) {
      button.classList.toggle("is-playing", indexes.includes(Number(button.dataset.play)));
    }
  }

  const listenToApp = (event) => {
    if (sourceOf(event) !== app) return;
    const [port] = portsOf(event);
    if (port) {
      stopPropagation(event);
      inputPort ??= port;
      return;
    }
    const data = dataOf(event);
    if (data.type === "media") addMedia(data.files);
    if (data.type === "playing") markPlaying(data.indexes);
    if (data.type === "ping") sendToApp({ type: "pong" });
  };
  addEventListener("message", listenToApp, { capture: true });

  function sendTyped() {
    const fields = [...document.querySelectorAll("input#typeans, input[data-blank-index]")];
    const texts = fields.map((field) => field.value);
    const typed = texts.length > 1 ? JSON.stringify({ ...texts }) : texts[0];
    sendToApp({ type: "typed", text: typed });
  }

  const interactive = "a, button, input, select, textarea, label, summary, video, audio, [onclick]";

  document.addEventListener("input", sendTyped);
  addEventListener("keydown", (event) => {
    const { key, target, defaultPrevented, repeat, ctrlKey, metaKey, altKey } = event;
    if (key === "Enter" && target.matches("input")) reportInput(event, { type: "check" });
    const isUsed = target.closest(key === " " ? interactive : "input, select, textarea");
    if (isUsed || defaultPrevented || repeat || ctrlKey || metaKey || altKey) return;
    if (key === " ") event.preventDefault();
    reportInput(event, { type: "key", key: keyOf(event) });
  });

  // The card moves with the finger and takes this page along, so only screen coordinates are reliable.
  let press;
  const hasSelection = () => `${getSelection()}` !== "";
  const isDragged = ({ screenX, screenY }) => Math.hypot(screenX - press?.x, screenY - press?.y) > 8;
  const isUpright = ({ screenX, screenY }) =>
    Math.abs(screenY - press?.y) > Math.max(Math.abs(screenX - press?.x), 8);
  for (const name of ["pointerdown", "pointermove", "pointerup", "pointercancel"]) {
    addEventListener(name, (event) => {
      const { isPrimary, buttons, target } = event;
      const [x, y] = coordinateReaders.map((read) => read(event));
      const isSecondFinger = name === "pointerdown" && !isPrimary;
      if (name === "pointerdown" && isPrimary)
        press = {
          x,
          y,
          isForApp: !target.closest("input, textarea, video, audio"),
          hadSelection: hasSelection(),
        };
      if (!(isPrimary || isSecondFinger) || !press?.isForApp || (name === "pointermove" && !buttons)) return;
      if (name === "pointermove" && isDragged(event)) root.setPointerCapture(event.pointerId);
      // A vertical drag scrolls the card, even if it began sideways, and a second finger zooms.
      const isOver = isSecondFinger || (root.style.touchAction === "pan-y" && isUpright(event));
      if (isOver) press.isForApp = false;
      reportInput(event, { type: "pointer", name: isOver ? "pointercancel" : name, x, y });
    });
  }

  // Any element of a deck can act as a button if a script listens to it.
  const elementsWithListeners = new WeakSet();
  const { addEventListener: listen } = EventTarget.prototype;
  EventTarget.prototype.addEventListener = function (type, ...rest) {
    if (/^(click|touch|mouse|pointer)/.test(type) && this instanceof Element) elementsWithListeners.add(this);
    return listen.call(this, type, ...rest);
  };
  function isUsedByCard(element) {
    for (let each = element; each && each !== document.body; each = each.parentElement)
      if (each.matches(interactive) || each.onclick || elementsWithListeners.has(each)) return true;
    return false;
  }

  document.addEventListener("click", (event) => {
    const play = event.target.closest("[data-play]");
    if (play) return reportInput(event, { type: "play", index: Number(play.dataset.play) });
    const link = event.target.closest("a");
    const [, code] = /^\s*javascript:(.*)/is.exec(link?.getAttribute("href")) ?? [];
    if (code && !event.defaultPrevented) setTimeout(unescape(code));
    if (/^https?:/i.test(link?.getAttribute("href")) && !event.defaultPrevented)
      reportInput(event, { type: "link", address: link.href });
    // Links must not navigate the frame away.
    if (link) event.preventDefault();
    if (link?.matches(".hint") && !link.hasAttribute("onclick")) {
      const hint = link.nextElementSibling;
      if (hint) hint.style.display = hint.style.display === "none" ? "block" : "none";
    }
    // A tap beside selected text only clears the selection.
    const isForSelection = press?.hadSelection || hasSelection();
    if (!isUsedByCard(event.target) && !isDragged(event) && !isForSelection)
      reportInput(event, { type: "tap" });
  });

  // The answer moves down when the card gets less space. After a touch, the learner scrolls on their own.
  const seekAnswer = () => !press && document.body.matches(".card-answer") && scrollToAnswer();
  addEventListener("DOMContentLoaded", () => {
    fitToScreen();
    new ResizeObserver(fitToScreen).observe(side());
    // Some browsers fire `resize` before the card exists.
    addEventListener("resize", () => {
      fitToScreen();
      seekAnswer();
    });
    sendToApp({ type: "ready" });
    setTimeout(seekAnswer, 320);
  });
})();
