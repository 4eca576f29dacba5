import { randomInt } from "node:crypto";
import type { Pixels } from "./encodePng";

const width = 300;
const height = 220;
const tileSize = 60;

type Colour = readonly [red: number, green: number, blue: number];

const skies: readonly (readonly [top: Colour, bottom: Colour])[] = [
  [
    [108, 151, 232],
    [253, 226, 196],
  ],
  [
    [94, 84, 178],
    [250, 176, 168],
  ],
  [
    [72, 160, 190],
    [232, 246, 214],
  ],
];
const hills: readonly Colour[] = [
  [124, 178, 158],
  [74, 148, 120],
  [38, 106, 88],
];

const mix = (one: Colour, other: Colour, share: number): Colour => [
  one[0] + (other[0] - one[0]) * share,
  one[1] + (other[1] - one[1]) * share,
  one[2] + (other[2] - one[2]) * share,
];

/** A piece of a jigsaw puzzle: a square with a knob above and one at the right. */
function isInTile(x: number, y: number): boolean {
  const isNear = (toX: number, toY: number) => (x - toX) ** 2 + (y - toY) ** 2 <= 81;
  return (x >= 3 && x <= 47 && y >= 13 && y <= 57) || isNear(25, 10) || isNear(50, 35);
}

const isOnRim = (x: number, y: number) =>
  isInTile(x, y) && !(isInTile(x - 2, y) && isInTile(x + 2, y) && isInTile(x, y - 2) && isInTile(x, y + 2));

function landscape(): (x: number, y: number) => Colour {
  const [top, bottom] = skies[randomInt(skies.length)]!;
  const sun = { x: randomInt(40, width - 40), y: randomInt(30, 80), size: randomInt(14, 26) };
  const ridges = hills.map((colour, index) => {
    const [phase, steep, wave] = [randomInt(628) / 100, randomInt(10, 22), randomInt(30, 60)];
    const line = 95 + index * 38;
    return {
      colour,
      at: (x: number) => line + steep * Math.sin(x / wave + phase) + 5 * Math.sin(x / 11 + phase * 3),
    };
  });
  return (x, y) => {
    const ridge = ridges.findLast(({ at }) => y >= at(x));
    if (ridge) return mix(ridge.colour, [255, 255, 255], Math.max(0, 0.25 - (y - ridge.at(x)) / 200));
    const isSun = (x - sun.x) ** 2 + (y - sun.y) ** 2 < sun.size ** 2;
    return isSun ? [255, 244, 214] : mix(top, bottom, y / 170);
  };
}

function paint(
  size: { width: number; height: number },
  colourAt: (x: number, y: number) => readonly number[],
) {
  const bytes = new Uint8Array(size.width * size.height * 4).fill(255);
  for (let y = 0; y < size.height; y++) {
    for (let x = 0; x < size.width; x++) bytes.set(colourAt(x, y), (y * size.width + x) * 4);
  }
  return { ...size, bytes } satisfies Pixels;
}

/** Draws a captcha: a picture with a gap, and the missing piece. */
export function drawPuzzle() {
  const tileX = randomInt(80, width - tileSize - 4);
  const tileY = randomInt(8, height - tileSize - 8);
  const scene = landscape();
  // Noise, so that a script cannot recognize a scene by its bytes.
  const pixel = (x: number, y: number): Colour => mix(scene(x, y), [0, 0, 0], Math.random() * 0.06);
  return {
    tileX,
    tileY,
    tileSize,
    background: paint({ width, height }, (x, y) => {
      const colour = pixel(x, y);
      if (isOnRim(x - tileX, y - tileY)) return mix(colour, [255, 255, 255], 0.75);
      return isInTile(x - tileX, y - tileY) ? mix(colour, [20, 24, 48], 0.55) : colour;
    }),
    tile: paint({ width: tileSize, height: tileSize }, (x, y) => {
      if (!isInTile(x, y)) return [0, 0, 0, 0];
      const colour = pixel(x + tileX, y + tileY);
      return isOnRim(x, y) ? mix(colour, [255, 255, 255], 0.85) : colour;
    }),
  };
}
