import { expect, it } from "vitest";
import { findLineBoxes, type LineBox } from "./findLineBoxes";

/** Draws bright boxes on a dark background. */
function draw(boxes: readonly LineBox[], width = 200, height = 100) {
  const data = new Uint8Array(width * height * 4);
  for (let y = 0; y < height; y++) {
    for (let x = 0; x < width; x++) {
      const isBright = boxes.some(({ centre, angle, ...size }) => {
        const [dx, dy] = [x - centre.x, y - centre.y];
        const along = dx * Math.cos(angle) + dy * Math.sin(angle);
        const across = dy * Math.cos(angle) - dx * Math.sin(angle);
        return Math.abs(along) <= size.width / 2 && Math.abs(across) <= size.height / 2;
      });
      if (isBright) data[(y * width + x) * 4] = 255;
    }
  }
  return { data, width, height };
}

const box = (x: number, y: number, width: number, height: number, angle = 0): LineBox => ({
  centre: { x, y },
  width,
  height,
  angle,
});

it("finds each line with its angle and a margin, and ignores dirt", () => {
  const lines = [box(100, 25, 120, 10, 0.1), box(80, 70, 60, 12, -0.2), box(180, 80, 2, 2)];
  const found = findLineBoxes(draw(lines));
  expect(found).toHaveLength(2);
  for (const [index, { centre, width, height, angle }] of found.entries()) {
    const line = lines[index]!;
    const margin = (line.width * line.height * 1.5) / (line.width + line.height);
    expect(Math.hypot(centre.x - line.centre.x, centre.y - line.centre.y)).toBeLessThan(1.5);
    expect(Math.abs(angle - line.angle)).toBeLessThan(0.03);
    expect(Math.abs(width - line.width - margin)).toBeLessThan(4);
    expect(Math.abs(height - line.height - margin)).toBeLessThan(4);
  }
});

it("finds a vertical line", () => {
  const [found] = findLineBoxes(draw([box(100, 50, 10, 80)]));
  expect(found!.height).toBeGreaterThan(found!.width * 3);
});
