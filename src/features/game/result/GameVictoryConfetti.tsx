import { useEffect, useRef } from "react";
import { prefersReducedMotion } from "../../../platform/prefersReducedMotion";
import { confettiMs, drawConfetti, makeConfetti } from "./confetti";

/** Confetti over the whole screen. It follows the clock, so a hidden page does not show it late. */
export function GameVictoryConfetti() {
  const canvas = useRef<HTMLCanvasElement>(null);
  useEffect(() => start(canvas.current!), []);
  return <canvas ref={canvas} aria-hidden className="pointer-events-none absolute inset-0 z-10 size-full" />;
}

function start(canvas: HTMLCanvasElement) {
  const context = canvas.getContext("2d");
  if (!context || prefersReducedMotion()) return undefined;
  const { clientWidth: width, clientHeight: height } = canvas;
  // One canvas pixel per CSS pixel: a sharper canvas is several times slower, and looks the same in motion.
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
