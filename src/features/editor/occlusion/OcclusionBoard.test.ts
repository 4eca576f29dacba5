import { expect, it, vi } from "vitest";
import { defaultOcclusionShape, type OcclusionShape } from "../../../core/text/OcclusionShape";
import { OcclusionBoard, type OcclusionTool } from "./OcclusionBoard";

/** Opens a picture of 1000 × 500 on a canvas of 400 × 400. It covers 400 × 200, starting at y = 100. */
function openBoard(shapes: readonly OcclusionShape[] = [], tool: OcclusionTool = "rect") {
  let ids = 100;
  const onTextWanted = vi.fn();
  const board = new OcclusionBoard({ shapes, hideAll: false, newId: () => String(ids++), onTextWanted });
  board.setCanvasSize({ width: 400, height: 400 });
  board.setPictureSize({ width: 1000, height: 500 });
  board.chooseTool(tool);
  return { board, onTextWanted };
}

type Point = readonly [x: number, y: number];

/** Presses one finger at `start`, moves it along `way` and lifts it. */
function stroke(board: OcclusionBoard, ...[start, ...way]: Point[]) {
  const point = ([x, y]: Point) => ({ x, y });
  board.press(1, point(start!));
  for (const step of way) board.drag(1, point(step));
  board.lift(1);
}

function spread(board: OcclusionBoard, from: readonly [Point, Point], to: readonly [Point, Point]) {
  for (const [finger, [x, y]] of from.entries()) board.press(finger, { x, y });
  for (const [finger, [x, y]] of to.entries()) board.drag(finger, { x, y });
  board.lift(0);
  board.lift(1);
}

const mask = (part: Partial<OcclusionShape> = {}): OcclusionShape => ({
  ...defaultOcclusionShape,
  id: "7",
  bounds: { left: 0.25, top: 0.25, right: 0.75, bottom: 0.75 }, // On the canvas: 100 to 300, 150 to 250.
  ...part,
});
const rounded = ({ bounds }: OcclusionShape) =>
  Object.values(bounds).map((value) => Math.round(value * 1000) / 1000 || 0);
const only = (board: OcclusionBoard) => board.getState().shapes[0]!;

it("draws a mask from any corner, and clips it to the picture", () => {
  const { board } = openBoard();
  stroke(board, [300, 250], [200, 200], [100, 150]);
  stroke(board, [360, 280], [500, 399]);
  expect(board.getState().shapes.map(rounded)).toEqual([
    [0.25, 0.25, 0.75, 0.75],
    [0.9, 0.9, 1, 1],
  ]);
  expect(board.getState().shapes.map(({ ordinal, id }) => [ordinal, id])).toEqual([
    [1, "100"],
    [2, "101"],
  ]);
});

it("draws a mask from two tapped corners, for learners who cannot drag", () => {
  const { board } = openBoard([mask()]);
  stroke(board, [80, 260]);
  expect(board.getState().shapes).toHaveLength(1);
  // The second corner may be on another mask.
  stroke(board, [200, 200]);
  expect(rounded(board.getState().shapes[1]!)).toEqual([0.2, 0.5, 0.5, 0.8]);
  expect(board.getState().draft).toBeUndefined();
  stroke(board, [80, 260]);
  board.chooseTool("ellipse");
  stroke(board, [60, 260]);
  expect(board.getState().shapes).toHaveLength(2);
});

it("ignores a mask without height, but keeps a horizontal brush stroke", () => {
  const { board } = openBoard();
  stroke(board, [100, 200], [300, 200]);
  expect(board.getState().shapes).toEqual([]);
  board.chooseTool("brush");
  stroke(board, [100, 200], [200, 200], [300, 200]);
  expect(only(board).points).toHaveLength(3);
});

it("keeps a mask over a small word that was drawn after zooming in", () => {
  const { board } = openBoard();
  spread(
    board,
    [
      [190, 200],
      [210, 200],
    ],
    [
      [120, 200],
      [280, 200],
    ],
  ); // 8 times as large
  stroke(board, [100, 200], [180, 208]);
  expect(rounded(only(board))).toEqual([0.469, 0.5, 0.494, 0.505]);
});

it("numbers new masks after the highest number, even if there are gaps", () => {
  const { board } = openBoard([mask({ ordinal: 5 })]);
  stroke(board, [10, 110], [60, 140]);
  expect(board.getState().shapes.map(({ ordinal }) => ordinal)).toEqual([5, 6]);
});

it("does not reuse the number of a deleted mask that was stored", () => {
  const board = new OcclusionBoard({ shapes: [mask()], hideAll: false, takenOrdinals: 3, newId: () => "8" });
  board.setCanvasSize({ width: 400, height: 400 });
  board.chooseTool("rect");
  stroke(board, [10, 10], [60, 60]);
  expect(board.getState().shapes.at(-1)!.ordinal).toBe(4);
});

it("selects a rotated mask where it is visible", () => {
  const { board } = openBoard([mask({ angle: Math.PI / 2 })], "select");
  stroke(board, [110, 160]);
  expect(board.selected).toBeUndefined();
  stroke(board, [200, 290]);
  expect(board.selected?.id).toBe("7");
});

it.each<[string, Point, Point, Partial<OcclusionShape>]>([
  ["its body", [200, 200], [240, 220], { bounds: { left: 0.35, top: 0.35, right: 0.85, bottom: 0.85 } }],
  [
    "its lower corner",
    [300, 250],
    [340, 270],
    { bounds: { left: 0.15, top: 0.15, right: 0.85, bottom: 0.85 } },
  ],
  [
    "its upper corner",
    [100, 150],
    [150, 175],
    { bounds: { left: 0.375, top: 0.375, right: 0.625, bottom: 0.625 } },
  ],
  [
    "its corner, beyond the centre",
    [300, 250],
    [0, 0],
    { bounds: { left: 0.48, top: 0.48, right: 0.52, bottom: 0.52 } },
  ],
  ["the handle above it", [200, 126], [300, 200], { angle: Math.PI / 2 }],
])("changes a mask by %s, and undoes it", (_what, from, to, changed) => {
  const { board } = openBoard([mask()], "select");
  stroke(board, [200, 200]);
  stroke(board, from, to);
  expect(rounded(only(board))).toEqual(rounded(mask(changed)));
  expect(only(board).angle).toBeCloseTo(changed.angle ?? 0);
  board.undo();
  expect(only(board)).toEqual(mask());
  expect(board.getState().canUndo).toBe(false);
});

it("moves a brush stroke with its bounds", () => {
  const { board } = openBoard([], "brush");
  stroke(board, [100, 200], [200, 220], [300, 200]);
  const before = only(board).points![0]!;
  board.chooseTool("select");
  stroke(board, [200, 205], [240, 205]);
  expect(only(board).points![0]!.x).toBeCloseTo(before.x + 0.1);
});

it("rotates and resizes the selected mask with two fingers, or zooms the picture outside of it", () => {
  const { board } = openBoard([mask()], "select");
  stroke(board, [200, 200]);
  spread(
    board,
    [
      [150, 200],
      [250, 200],
    ],
    [
      [200, 100],
      [200, 300],
    ],
  );
  expect(rounded(only(board))).toEqual([0, 0, 1, 1]);
  expect(Math.abs(only(board).angle)).toBeCloseTo(Math.PI / 2);

  stroke(board, [5, 5]);
  spread(
    board,
    [
      [150, 200],
      [250, 200],
    ],
    [
      [100, 200],
      [300, 200],
    ],
  );
  expect(board.getState().frame).toEqual({ left: -200, top: 0, width: 800, height: 400 });
  board.chooseTool("rect");
  stroke(board, [0, 0], [200, 200]);
  expect(rounded(board.getState().shapes[1]!)).toEqual([0.25, 0, 0.5, 0.5]);
});

it("cancels a drawing for a second finger, or if the browser cancels the touch", () => {
  const { board } = openBoard();
  board.press(1, { x: 100, y: 150 });
  board.drag(1, { x: 200, y: 250 });
  board.press(2, { x: 300, y: 250 });
  board.lift(2);
  board.drag(1, { x: 300, y: 290 });
  board.lift(1);
  board.press(3, { x: 100, y: 150 });
  board.drag(3, { x: 200, y: 250 });
  board.cancel(3);
  expect(board.getState()).toMatchObject({ shapes: [], draft: undefined, canUndo: false });
});

it("undoes up to twenty steps, and counts dragging a slider as one", () => {
  const { board } = openBoard([], "pin");
  for (let pin = 0; pin < 22; pin++) stroke(board, [10 + 17 * pin, 200]);
  stroke(board, [10, 200]);
  for (const opacity of [0.9, 0.8, 0.7]) board.chooseOpacity(opacity);
  board.undo();
  expect(only(board).opacity).toBe(1);
  for (let step = 0; step < 30; step++) board.undo();
  expect(board.getState().shapes).toHaveLength(3);
});

it("asks for the text of a text mask, and ignores an empty one", () => {
  const { board, onTextWanted } = openBoard([], "text");
  stroke(board, [380, 290]);
  const [at] = onTextWanted.mock.lastCall!;
  board.addText(at, "  ");
  expect(board.getState().shapes).toEqual([]);
  board.addText(at, " 北京 ");
  expect(only(board).text).toBe("北京");
  expect(rounded(only(board))).toEqual([0.82, 0.92, 1, 1]);
});

it("selects the next or previous mask, and wraps around", () => {
  const { board } = openBoard([mask({ id: "a" }), mask({ id: "" }), mask({ id: "" })]);
  const way = ([1, 1, 1, 1, -1] as const).map((step) => {
    board.selectNeighbour(step);
    return board.getState().shapes.indexOf(board.selected!);
  });
  expect(way).toEqual([0, 1, 2, 0, 2]);
});
