/*
 * Measures how smoothly two game effects run on a slow processor, as milliseconds per frame.
 * frameTime loads the app's styles, shows a resting state at full speed, slows the processor down,
 * switches to the effect and counts animation frames for a fixed time. The floor does the same
 * with an empty backdrop, so the difference comes from the effect itself.
 */
import type { ReactNode } from "react";
import { createRoot } from "react-dom/client";
import { ContainerProvider } from "../src/core/state/atom";
import { createContainer } from "../src/core/state/createContainer";
import { preferenceStoreProvider } from "../src/core/state/services";
import { RouletteWheel } from "../src/features/game/modes/roulette/RouletteWheel";
import { GameResultBanner } from "../src/features/game/result/GameResultBanner";
import { GameVictoryConfetti } from "../src/features/game/result/GameVictoryConfetti";
import { GameBackdrop } from "../src/features/game/view/GameBackdrop";
import { memoryPreferenceStore } from "../src/platform/PreferenceStore";
import type { PageBench } from "./bench";

declare global {
  // This only declares the type. The function must exist in the page before frameTime is called.
  interface Window {
    /** Makes the processor slower by this factor. */
    slowDown(times: number): Promise<void>;
  }
}

const lastsMs = 2500;
const preferences = preferenceStoreProvider.provide(memoryPreferenceStore());

/** Loads the style sheets of the built app. Not earlier, since they would affect the other benches. */
async function loadStyles() {
  // The mark is set on the first link added, so later rounds don't load the styles again.
  if (document.querySelector("link[data-app]")) return;
  // The start page names the style sheets of the build, so their file names need not be known
  // here.
  const app = new DOMParser().parseFromString(await (await fetch("/")).text(), "text/html");
  for (const { href } of app.querySelectorAll<HTMLLinkElement>("link[rel=stylesheet]")) {
    const link = Object.assign(document.createElement("link"), { rel: "stylesheet", href });
    link.dataset.app = "";
    // Listens before the link is added, so the event can't be missed. Waiting for each sheet in
    // turn also keeps their order, on which the cascade depends.
    const isLoaded = new Promise((resolve) => link.addEventListener("load", resolve));
    document.head.append(link);
    await isLoaded;
  }
}

/**
 * Returns the milliseconds per frame, at least 16.7 on this screen. The processor is slowed down to a quarter
 * of its speed, like that of a cheap phone.
 */
async function frameTime(before: ReactNode, effect: ReactNode): Promise<number> {
  await loadStyles();
  const place = document.body.appendChild(document.createElement("div"));
  Object.assign(place.style, { position: "fixed", inset: "0" });
  const root = createRoot(place);
  const show = (content: ReactNode) =>
    root.render(
      <ContainerProvider store={createContainer([preferences])}>
        <GameBackdrop>{content}</GameBackdrop>
      </ContainerProvider>,
    );
  show(before);
  // Lets the resting state settle at full speed, so that its first render is not part of the
  // frames counted below.
  await new Promise((resolve) => setTimeout(resolve, 300));
  // Comes before the effect is shown, so that starting it is slow too, as on a phone.
  await window.slowDown(4);
  show(effect);
  const frames = await new Promise<number>((resolve) => {
    const start = performance.now();
    let count = 0;
    const next = () => {
      count += 1;
      // Each frame asks for the next, so a frame that takes too long lowers the count.
      if (performance.now() - start < lastsMs) requestAnimationFrame(next);
      else resolve(count);
    };
    requestAnimationFrame(next);
  });
  // The slowdown applies to the page, so without this the following benches would run slowly too.
  await window.slowDown(1);
  root.unmount();
  place.remove();
  // 150 frames in 2,500 ms give 16.7 ms, and 75 frames give 33.3 ms.
  return lastsMs / frames;
}

/**
 * Before and after differ only in isSpinning, so React updates the wheel that is already there,
 * and its turn starts from rest.
 */
const wheel = (isSpinning: boolean) => (
  <RouletteWheel
    wheel={{ round: 1, landing: 3, isMySpin: true, secondsLeft: 1, isSpinning }}
    onSpin={() => {}}
  />
);

export const effectBenches: readonly PageBench[] = [
  {
    name: "game: a frame of the turning wheel, on a slow phone",
    app: () => frameTime(wheel(false), wheel(true)),
    floor: () => frameTime(null, null),
    rounds: 3,
  },
  {
    name: "game: a frame of the confetti, on a slow phone",
    app: () =>
      frameTime(
        null,
        <>
          <GameResultBanner outcome="victory" isTeam={false} comment={{ zh: "", en: "" }} />
          <GameVictoryConfetti />
        </>,
      ),
    floor: () => frameTime(null, null),
    rounds: 3,
  },
];
