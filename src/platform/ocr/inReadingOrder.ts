import type { LineBox } from "./findLineBoxes";

/** A line in coordinates of the page, rotated so that lines run to the right and follow each other down. */
interface PlacedLine {
  readonly line: LineBox;
  readonly left: number;
  readonly right: number;
  readonly y: number;
  /** The positions of its ends, since the page may be curved. */
  readonly startY: number;
  readonly endY: number;
  readonly height: number;
}

/** Returns rows of adjacent lines, column by column. Vertical lines are read from right to left. */
export function inReadingOrder(lines: readonly LineBox[]): LineBox[][] {
  const lengthOf = (some: readonly LineBox[]) =>
    some.reduce((sum, { width, height }) => sum + Math.max(width, height), 0);
  const upright = lines.filter(({ width, height }) => height >= 1.5 * width);
  const areUpright = lengthOf(upright) > lengthOf(lines) / 2;
  const pageAngle = median(lines.map(({ angle }) => angle));
  const [cos, sin] = [Math.cos(pageAngle), Math.sin(pageAngle)];
  const placedLines = lines.map((line): PlacedLine => {
    const { centre, angle, bends = [0] } = line;
    const [across, down] = [centre.x * cos + centre.y * sin, centre.y * cos - centre.x * sin];
    const [x, y] = areUpright ? [down, -across] : [across, down];
    const [width, height] = areUpright ? [line.height, line.width] : [line.width, line.height];
    const rise = (Math.tan(angle - pageAngle) * width) / 2;
    return {
      line,
      left: x - width / 2,
      right: x + width / 2,
      y,
      startY: y - rise + bends[0]!,
      endY: y + rise + bends.at(-1)!,
      height,
    };
  });
  return columnsOf(placedLines.toSorted((one, other) => one.y - other.y)).flatMap(rowsOf);
}

const median = (numbers: readonly number[]) =>
  numbers.toSorted((one, other) => one - other)[numbers.length >> 1] ?? 0;

/** Splits a page into columns of continuous text. Lists of words and meanings are not split. */
function columnsOf(lines: readonly PlacedLine[]): (readonly PlacedLine[])[] {
  const cuts = lines.flatMap(({ left, height }) => {
    const before = lines.filter((line) => line.right < left + height / 2);
    const after = lines.filter((line) => line.left > left - height / 2 && !before.includes(line));
    const over = lines.length - before.length - after.length;
    return over < lines.length / 2 && isText(before) && isText(after) ? { before, after, over } : [];
  });
  const [cut] = cuts.toSorted((one, other) => one.over - other.over);
  if (!cut) return [lines];
  const columns: (readonly PlacedLine[])[] = [];
  let columnLines: PlacedLine[] = [];
  const endColumns = () => {
    for (const side of [cut.before, cut.after]) {
      columns.push(...columnsOf(columnLines.filter((line) => side.includes(line))));
    }
    columnLines = [];
  };
  for (const line of lines) {
    if (cut.before.includes(line) || cut.after.includes(line)) columnLines.push(line);
    else {
      endColumns();
      columns.push([line]);
    }
  }
  endColumns();
  return columns;
}

/** Whether most lines are long, and start at the same position as others. */
function isText(lines: readonly PlacedLine[]): boolean {
  const long = lines.filter(({ left, right, height }) => right - left > 6 * height);
  const inLine = long.filter(
    (line) => long.filter(({ left, height }) => Math.abs(left - line.left) < height).length > 4,
  );
  return inLine.length > lines.length * 0.6;
}

function rowsOf(lines: readonly PlacedLine[]): LineBox[][] {
  const rows: PlacedLine[][] = [];
  for (const line of lines) {
    const row = rows.find((others) => others.some((other) => areSideBySide(line, other)));
    if (row) row.push(line);
    else rows.push([line]);
  }
  return rows.map((row) => row.toSorted((one, other) => one.left - other.left).map(({ line }) => line));
}

function areSideBySide(one: PlacedLine, other: PlacedLine): boolean {
  const [before, after] = one.left < other.left ? [one, other] : [other, one];
  const height = Math.min(one.height, other.height);
  return after.left > before.right - height && Math.abs(before.endY - after.startY) < height / 2;
}
