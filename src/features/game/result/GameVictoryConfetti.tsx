import { useEffect, useRef } from "react";
import { wantsStillness } from "../../../platform/wantsStillness";
import { confettiMs, drawConfetti, makeConfetti } from "./confetti";

/** One burst over the whole screen. It goes by the clock: whoever looks later sees the end of it. */
export function GameVictoryConfetti() {
  const canvas = useRef<HTMLCanvasElement>(null);
  useEffect(() => start(canvas.current!), []);
  return <canvas ref={canvas} aria-hidden className="pointer-events-none absolute inset-0 z-10 size-full" />;
}

function start(canvas: HTMLCanvasElement) {
  const context = canvas.getContext("2d");
  if (!context || wantsStillness()) return undefined;
  const { clientWidth: width, clientHeight: height } = canvas;
  // As fine as the screen it would take several times as long, and nobody sees that in what flies.
  Object.assign(canvas, { width, height });
  const pieces = makeConfetti(Math.random);
  const startedAt = performance.now();
  let frame = 0;
  const draw = () => {
    const ms = performance.now() - startedAt;
    drawConfetti(context, pieces, { width, height, ms });
    if (ms < confettiMs) frame = requestAnimationFrame(draw);
  };
  draw();
  return () => cancelAnimationFrame(frame);
}
