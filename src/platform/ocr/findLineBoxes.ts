interface Point {
  readonly x: number;
  readonly y: number;
}

/** A line of text in a photo. It may be tilted. */
export interface LineBox {
  readonly centre: Point;
  /** The size along the line. `height` is across it. */
  readonly width: number;
  readonly height: number;
  /** The clockwise rotation in radians. */
  readonly angle: number;
  /** For curved lines, as in an open book: how far each of several equal parts is below the box's middle. */
  readonly bends?: readonly number[];
}

/** In pixels. Smaller spots are dirt on the paper. */
const minSide = 3;
/** The model marks only the core of a line, so the box needs a margin. */
const marginFactor = 1.5;

/**
 * Finds the lines in a picture whose bright pixels mark text. Only the first of a pixel's four values counts.
 */
export function findLineBoxes(picture: {
  data: ArrayLike<number>;
  width: number;
  height: number;
}): LineBox[] {
  return findSpots(picture).flatMap(({ edge, columns }) => {
    const box = smallestBox(convexHull(edge));
    if (Math.min(box.width, box.height) < minSide) return [];
    const heights = columns.map(({ top, bottom }) => bottom - top).sort((one, other) => one - other);
    // The height of tall letters. With an average, they would be cut off.
    const ownHeight = heights[Math.floor(0.9 * heights.length)]! * Math.cos(box.angle);
    const isBent = box.width > 6 * ownHeight && box.height > 1.25 * ownHeight;
    const height = isBent ? ownHeight : box.height;
    const margin = (box.width * height * marginFactor) / (box.width + height);
    const line = { ...box, width: box.width + margin, height: height + margin };
    return [isBent ? { ...line, bends: bendsOf(line, columns) } : line];
  });
}

function bendsOf({ centre, width, height, angle }: LineBox, columns: readonly Column[]): number[] {
  const parts = Array.from({ length: Math.ceil(width / height) }, () => ({ sum: 0, count: 0 }));
  for (const { x, top, bottom } of columns) {
    const [dx, dy] = [x - centre.x, (top + bottom) / 2 - centre.y];
    const along = dx * Math.cos(angle) + dy * Math.sin(angle);
    const part = parts[Math.floor((along / width + 0.5) * parts.length)];
    if (!part) continue;
    part.sum += dy * Math.cos(angle) - dx * Math.sin(angle);
    part.count += 1;
  }
  const measuredParts = parts.flatMap(({ sum, count }, at) => (count > 0 ? { at, bend: sum / count } : []));
  return parts.map(
    (_, at) => measuredParts.reduce((a, b) => (Math.abs(b.at - at) < Math.abs(a.at - at) ? b : a)).bend,
  );
}

interface Column {
  readonly x: number;
  top: number;
  bottom: number;
}

/** Finds the areas of connected bright pixels, with the ends of their rows and columns. */
function findSpots({ data, width, height }: Parameters<typeof findLineBoxes>[0]) {
  const seen = new Uint8Array(width * height);
  const isBright = (index: number) => data[index * 4]! > 0;
  const spots: { edge: Point[]; columns: Column[] }[] = [];
  for (let start = 0; start < seen.length; start++) {
    if (seen[start] || !isBright(start)) continue;
    const rows = new Map<number, { left: number; right: number }>();
    const columns = new Map<number, Column>();
    const pixelsToVisit = [start];
    seen[start] = 1;
    for (let index = pixelsToVisit.pop(); index !== undefined; index = pixelsToVisit.pop()) {
      const x = index % width;
      const y = (index - x) / width;
      const row = rows.get(y);
      if (row) {
        row.left = Math.min(row.left, x);
        row.right = Math.max(row.right, x);
      } else rows.set(y, { left: x, right: x });
      const column = columns.get(x);
      if (column) {
        column.top = Math.min(column.top, y);
        column.bottom = Math.max(column.bottom, y);
      } else columns.set(x, { x, top: y, bottom: y });
      for (let nextY = Math.max(0, y - 1); nextY <= Math.min(height - 1, y + 1); nextY++) {
        for (let nextX = Math.max(0, x - 1); nextX <= Math.min(width - 1, x + 1); nextX++) {
          const next = nextY * width + nextX;
          if (seen[next] || !isBright(next)) continue;
          seen[next] = 1;
          pixelsToVisit.push(next);
        }
      }
    }
    const edge = [...rows].flatMap(([y, { left, right }]) => [
      { x: left, y },
      { x: right, y },
    ]);
    spots.push({ edge, columns: [...columns.values()] });
  }
  return spots;
}

function convexHull(points: readonly Point[]): Point[] {
  const sorted = points.toSorted((a, b) => a.x - b.x || a.y - b.y);
  const halfHull = (sortedPoints: readonly Point[]) => {
    const hull: Point[] = [];
    for (const point of sortedPoints) {
      while (hull.length > 1 && turn(hull.at(-2)!, hull.at(-1)!, point) <= 0) hull.pop();
      hull.push(point);
    }
    return hull.slice(0, -1);
  };
  return [...halfHull(sorted), ...halfHull(sorted.toReversed())];
}

const turn = (a: Point, b: Point, c: Point) => (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x);

/** The smallest box around a convex shape. One side of the shape always lies on it. */
function smallestBox(hull: readonly Point[]): LineBox {
  let smallest: LineBox = { centre: hull[0] ?? { x: 0, y: 0 }, width: 0, height: 0, angle: 0 };
  let area = Number.POSITIVE_INFINITY;
  for (const [index, from] of hull.entries()) {
    const to = hull[(index + 1) % hull.length]!;
    const angle = Math.atan2(to.y - from.y, to.x - from.x);
    const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
    const along = hull.map(({ x, y }) => x * cos + y * sin);
    const across = hull.map(({ x, y }) => y * cos - x * sin);
    const [left, right] = [Math.min(...along), Math.max(...along)];
    const [top, bottom] = [Math.min(...across), Math.max(...across)];
    if ((right - left) * (bottom - top) >= area) continue;
    area = (right - left) * (bottom - top);
    const [u, v] = [(left + right) / 2, (top + bottom) / 2];
    smallest = upright({
      centre: { x: u * cos - v * sin, y: u * sin + v * cos },
      width: right - left,
      height: bottom - top,
      angle,
    });
  }
  return smallest;
}

/** The same box with an angle of at most 45°. Pages are not photographed at larger ones. */
function upright(box: LineBox): LineBox {
  const quarters = Math.round(box.angle / (Math.PI / 2));
  const isSwapped = quarters % 2 !== 0;
  return {
    centre: box.centre,
    width: isSwapped ? box.height : box.width,
    height: isSwapped ? box.width : box.height,
    angle: box.angle - (quarters * Math.PI) / 2,
  };
}
