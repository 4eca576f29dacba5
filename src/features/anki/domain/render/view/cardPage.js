// Runs inside the sandboxed frame, beside the scripts of the deck. It knows nothing of the app but its messages.
(() => {
  // The content policy closes every way to the network but this one. A frame inside would bring its own.
  delete window.RTCPeerConnection;
  delete window.webkitRTCPeerConnection;
  // This script runs in the head, before there is a body, so the document itself is watched.
  new MutationObserver(() => {
    for (const frame of document.querySelectorAll("iframe, frame, object, embed")) frame.remove();
  }).observe(document, { childList: true, subtree: true });

  const tell = (message) => parent.postMessage(message, "*");
  // The body's class is the one record of which side is up. showSide must therefore switch it
  // before fitToScreen measures side().
  const isAnswer = () => document.body.classList.contains("card-answer");
  const side = () => document.getElementById(isAnswer() ? "side-answer" : "side-question");

  function showSide(side) {
    const isAnswerShown = side === "answer";
    document.body.classList.toggle("card-answer", isAnswerShown);
    document.body.classList.toggle("card-question", !isAnswerShown);
    document.getElementById("side-question").hidden = isAnswerShown;
    document.getElementById("side-answer").hidden = !isAnswerShown;
    scrollTo(0, 0);
    fitToScreen();
    if (isAnswerShown) setTimeout(scrollToAnswer, 220);
  }

  function scrollToAnswer() {
    const answer = side().querySelector(
      ".choice-correct-badge, .choice-answer-key, .fc-answer-container, .slot-meaning-block, #answer",
    );
    const top = answer?.getBoundingClientRect().top;
    // On a screen 800 high, an answer at 600 is past 440, so the page scrolls by 480 and leaves it
    // at 120. Without an answer element top is undefined, the comparison is false and nothing
    // moves.
    if (top > innerHeight * 0.55) scrollBy({ top: top - innerHeight * 0.15, behavior: "smooth" });
  }

  // A card that is a little too long for the screen is shown smaller.
  const { textScale } = document.documentElement.dataset;
  const smallestFit = 0.75;
  // The shrinking now in force. It is divided out of the measured height, so that one fit does not
  // build on the last.
  let ratio = 1;
  function fitToScreen() {
    const natural = side().getBoundingClientRect().height / ratio;
    // With 600 of screen, a card 700 high gets about 0.86; one 1000 high would need 0.6, stays at
    // 0.75 and scrolls.
    const next = Math.min(1, Math.max(innerHeight / natural, smallestFit));
    // A new zoom can change the observed size and call this again; ignoring small differences lets
    // that settle.
    if (Math.abs(next - ratio) > 0.03) {
      ratio = next;
      // This inline zoom replaces the one in the style sheet, so the text scale has to be
      // multiplied in again.
      document.body.style.zoom = textScale * ratio;
    }
    tell({ type: "height", height: natural });
  }

  function addMedia(files) {
    for (const [name, blob] of files) {
      const url = blob && URL.createObjectURL(blob);
      // Names are matched as the card wrote them, and escaped because they may hold quotes. A name
      // without a blob gives way to its own text.
      for (const element of document.querySelectorAll(`[data-media="${CSS.escape(name)}"]`)) {
        if (url) element.src = url;
        else
          element.replaceWith(
            Object.assign(document.createElement("span"), { className: "card-missing", textContent: name }),
          );
      }
    }
  }

  function markPlaying(indexes) {
    for (const button of document.querySelectorAll("[data-play]")) {
      button.classList.toggle("is-playing", indexes.includes(Number(button.dataset.play)));
    }
  }

  addEventListener("message", ({ source, data }) => {
    // Deck scripts share this window and can post to it too; such messages do not have the parent
    // as their source.
    if (source !== parent) return;
    if (data.type === "show") showSide(data.side);
    if (data.type === "media") addMedia(data.files);
    if (data.type === "playing") markPlaying(data.indexes);
  });

  // One field is sent as plain text, several as JSON by blank index: "cat" and "dog" become
  // {"0":"cat","1":"dog"}. A field without an index goes by its position.
  function sendTyped() {
    const fields = [...side().querySelectorAll("input#typeans, input[data-blank-index]")];
    const texts = fields.map((field) => field.value);
    const typed =
      fields.length > 1
        ? JSON.stringify(
            Object.fromEntries(
              fields.map((field, index) => [field.dataset.blankIndex ?? index, texts[index]]),
            ),
          )
        : texts[0];
    tell({ type: "typed", text: typed });
  }

  document.addEventListener("input", sendTyped);
  document.addEventListener("keydown", (event) => {
    if (event.key === "Enter" && event.target.matches("input")) tell({ type: "check" });
  });

  document.addEventListener("click", (event) => {
    const play = event.target.closest("[data-play]");
    if (play) return tell({ type: "play", index: Number(play.dataset.play) });
    const link = event.target.closest("a");
    // There is nowhere to go from a card.
    if (link) event.preventDefault();
    // A hint with its own onclick opens itself; toggling it here as well would undo that.
    if (link?.matches(".hint") && !link.hasAttribute("onclick")) {
      const hint = link.nextElementSibling;
      if (hint) hint.style.display = hint.style.display === "none" ? "block" : "none";
    }
    const ownTap = "a, button, input, select, textarea, label, summary, video, audio, [onclick]";
    if (!event.target.closest(ownTap)) tell({ type: "tap" });
  });

  // The sides do not exist while the head runs. The first fit comes before "ready", so the height
  // is reported first.
  addEventListener("DOMContentLoaded", () => {
    fitToScreen();
    const observer = new ResizeObserver(fitToScreen);
    for (const each of document.querySelectorAll(".card-side")) observer.observe(each);
    tell({ type: "ready" });
    if (isAnswer()) setTimeout(scrollToAnswer, 320);
  });
  addEventListener("resize", fitToScreen);
})();
