interface Burst {
  readonly pieces: number;
  /** The starting point, in shares of width and height. */
  readonly from: readonly [x: number, y: number];
  /** In degrees; 90 is up. */
  readonly direction: number;
  readonly spread: number;
  readonly delayFrames: number;
  readonly colours: readonly string[];
}

const party = ["#26ccff", "#a25afd", "#ff5e7e", "#88ff5a", "#fcff42", "#ffa62d", "#ff36ff"];

const bursts: readonly Burst[] = [
  {
    ...{ pieces: 65, from: [0.5, 0.55], direction: 90, spread: 70, delayFrames: 0 },
    colours: ["#38bdf8", "#818cf8", "#34d399", "#fbbf24", "#f43f5e"],
  },
  { pieces: 35, from: [0.1, 0.6], direction: 60, spread: 55, delayFrames: 21, colours: party },
  { pieces: 35, from: [0.9, 0.6], direction: 120, spread: 55, delayFrames: 21, colours: party },
];

/** The duration of all bursts together. */
export const confettiMs = 3700;
const lifeFrames = 200;

type ConfettiPiece = ReturnType<typeof makeConfetti>[number];

export function makeConfetti(random: () => number) {
  const radians = (degrees: number) => (degrees * Math.PI) / 180;
  return bursts.flatMap(({ pieces, from, direction, spread, delayFrames, colours }) =>
    Array.from({ length: pieces }, () => ({
      from,
      delayFrames,
      angle: radians(spread / 2 - random() * spread - direction),
      speed: 22.5 + 45 * random(),
      wobble: 10 * random(),
      wobbleSpeed: Math.min(0.11, 0.05 + 0.1 * random()),
      tilt: (0.25 + 0.5 * random()) * Math.PI,
      colour: colours[Math.floor(random() * colours.length)]!,
      isOval: random() < 0.5,
    })),
  );
}

/** Draws the pieces as they are `ms` after the start. */
export function drawConfetti(
  context: CanvasRenderingContext2D,
  pieces: readonly ConfettiPiece[],
  { width, height, ms }: { width: number; height: number; ms: number },
) {
  context.clearRect(0, 0, width, height);
  for (const piece of pieces) {
    const frame = (60 * ms) / 1000 - piece.delayFrames;
    if (frame < 0 || frame >= lifeFrames) continue;
    const way = piece.speed * (1 - 0.9 ** frame) * 10;
    const x = piece.from[0] * width + Math.cos(piece.angle) * way;
    const y = piece.from[1] * height + Math.sin(piece.angle) * way + 3 * frame;
    const wobble = piece.wobble + piece.wobbleSpeed * frame;
    const tilt = piece.tilt + 0.1 * frame;
    // A random size makes the pieces flicker.
    const size = 2 + Math.random();
    const [tiltX, tiltY] = [size * Math.cos(tilt), size * Math.sin(tilt)];
    const [farX, farY] = [x + 10 * Math.cos(wobble), y + 10 * Math.sin(wobble)];
    context.globalAlpha = 1 - frame / lifeFrames;
    context.fillStyle = piece.colour;
    context.beginPath();
    if (piece.isOval) {
      const [wide, high] = [Math.abs(farX - x), Math.abs(farY - y)];
      context.ellipse(x, y, 0.6 * wide, 0.6 * high, (wobble * Math.PI) / 10, 0, 2 * Math.PI);
    } else {
      context.moveTo(x, y);
      context.lineTo(farX, y + tiltY);
      context.lineTo(farX + tiltX, farY + tiltY);
      context.lineTo(x + tiltX, farY);
    }
    context.fill();
  }
}
