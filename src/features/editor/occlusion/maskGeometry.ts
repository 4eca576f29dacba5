import { clamp } from "../../../core/text/clamp";
import type { OcclusionPoint, OcclusionShape } from "../../../core/text/OcclusionShape";
import {
  type CanvasPoint,
  maskBox,
  occlusionHandles,
  type PictureFrame,
} from "../../../core/ui/painters/occlusionHandles";

/** Pure functions for the positions of masks, hit tests and gestures. */

export interface Size {
  readonly width: number;
  readonly height: number;
}

export type OcclusionHandle = "rotate" | "topLeftScale" | "bottomRightScale" | "body";

/** The visible part of the picture: zoomed around the centre of the canvas, then moved. */
export interface PictureView {
  readonly zoom: number;
  readonly x: number;
  readonly y: number;
}

export const wholePicture: PictureView = { zoom: 1, x: 0, y: 0 };
const maxZoom = 8;

/** Returns the size at which the whole picture fits the canvas. Until it is loaded, the canvas size. */
function fittedSize(canvas: Size, picture: Size): Size {
  if (!(picture.width > 0 && picture.height > 0)) return canvas;
  const scale = Math.min(canvas.width / picture.width, canvas.height / picture.height);
  return { width: picture.width * scale, height: picture.height * scale };
}

export function frameOf(canvas: Size, picture: Size, view: PictureView): PictureFrame {
  const fitted = fittedSize(canvas, picture);
  const width = fitted.width * view.zoom;
  const height = fitted.height * view.zoom;
  return {
    left: (canvas.width - width) / 2 + view.x,
    top: (canvas.height - height) / 2 + view.y,
    width,
    height,
  };
}

/** Returns the nearest view without avoidable empty space around the picture. */
export function boundedView(canvas: Size, picture: Size, { zoom, x, y }: PictureView): PictureView {
  const fitted = fittedSize(canvas, picture);
  const bounded = clamp(zoom, 1, maxZoom);
  const roomX = Math.max(0, (fitted.width * bounded - canvas.width) / 2);
  const roomY = Math.max(0, (fitted.height * bounded - canvas.height) / 2);
  return { zoom: bounded, x: clamp(x, -roomX, roomX), y: clamp(y, -roomY, roomY) };
}

/** Zooms by `scale`, and moves the point at `from` to `to`. */
export function moveView(
  canvas: Size,
  view: PictureView,
  { from, to, scale }: { from: CanvasPoint; to: CanvasPoint; scale: number },
): PictureView {
  const zoom = clamp(view.zoom * scale, 1, maxZoom);
  const growth = zoom / view.zoom;
  const middle = { x: canvas.width / 2, y: canvas.height / 2 };
  return {
    zoom,
    x: to.x - middle.x - (from.x - middle.x - view.x) * growth,
    y: to.y - middle.y - (from.y - middle.y - view.y) * growth,
  };
}

export function toPicture(frame: PictureFrame, { x, y }: CanvasPoint): OcclusionPoint {
  return {
    x: clamp((x - frame.left) / (frame.width || 1), 0, 1),
    y: clamp((y - frame.top) / (frame.height || 1), 0, 1),
  };
}

/** Rotates a point back around the mask's centre, into the mask's own coordinates. */
function rotateBack(point: CanvasPoint, centre: CanvasPoint, angle: number): CanvasPoint {
  const [x, y] = [point.x - centre.x, point.y - centre.y];
  const [cos, sin] = [Math.cos(-angle), Math.sin(-angle)];
  return { x: centre.x + x * cos - y * sin, y: centre.y + x * sin + y * cos };
}

export function isInside(shape: OcclusionShape, frame: PictureFrame, point: CanvasPoint): boolean {
  const { left, top, width, height, centre } = maskBox(shape, frame);
  const { x, y } = rotateBack(point, centre, shape.angle);
  return x >= left && x < left + width && y >= top && y < top + height;
}

/** Returns the topmost mask at a point: the last one drawn. */
export function shapeAt(
  shapes: readonly OcclusionShape[],
  frame: PictureFrame,
  point: CanvasPoint,
): OcclusionShape | undefined {
  return shapes.findLast((shape) => isInside(shape, frame, point));
}

const fingerReach = 24;

/**
 * Returns the handle of the selected mask that a finger touches. Within a small mask, the handles' reach
 * shrinks, so that its middle still moves it.
 */
export function handleAt(
  shape: OcclusionShape,
  frame: PictureFrame,
  finger: CanvasPoint,
): OcclusionHandle | undefined {
  const box = maskBox(shape, frame);
  const point = rotateBack(finger, box.centre, shape.angle);
  const inside = isInside(shape, frame, finger);
  const reach = inside ? Math.min(fingerReach, distance(point, box.centre)) : fingerReach;
  const places = occlusionHandles(box);
  const handles = ["rotate", "topLeftScale", "bottomRightScale"] as const;
  const found = handles.find((handle) => distance(point, places[handle]) < reach);
  return found ?? (inside ? "body" : undefined);
}

/** Moves and resizes a mask to new bounds, together with the points of its stroke. */
function withBounds(shape: OcclusionShape, bounds: OcclusionShape["bounds"]): OcclusionShape {
  const { left, top, right, bottom } = shape.bounds;
  const stretch = (value: number, [from, to]: [number, number], [newFrom, newTo]: [number, number]) =>
    to > from ? newFrom + ((value - from) / (to - from)) * (newTo - newFrom) : newFrom + (value - from);
  const points = shape.points?.map(({ x, y }) => ({
    x: stretch(x, [left, right], [bounds.left, bounds.right]),
    y: stretch(y, [top, bottom], [bounds.top, bounds.bottom]),
  }));
  return { ...shape, bounds, ...(points && { points }) };
}

/** Resizes a mask around its centre. */
function resizeShape(shape: OcclusionShape, { width, height }: Size): OcclusionShape {
  const { x, y } = centreOf(shape);
  return withBounds(shape, {
    left: x - width / 2,
    top: y - height / 2,
    right: x + width / 2,
    bottom: y + height / 2,
  });
}

/** The minimum size after resizing. Masks that were drawn smaller keep their size. */
const minSizeByDrag = 0.04;
const minSizeByPinch = 0.03;

/** Returns the mask after one of its handles was dragged. */
export function dragHandle(
  shape: OcclusionShape,
  frame: PictureFrame,
  { handle, from, to }: { handle: OcclusionHandle; from: CanvasPoint; to: CanvasPoint },
): OcclusionShape {
  const { centre } = maskBox(shape, frame);
  const size = sizeOf(shape);
  const min = {
    width: Math.min(minSizeByDrag, size.width),
    height: Math.min(minSizeByDrag, size.height),
  };
  const point = rotateBack(to, centre, shape.angle);
  switch (handle) {
    case "rotate":
      return { ...shape, angle: Math.atan2(to.y - centre.y, to.x - centre.x) + Math.PI / 2 };
    case "topLeftScale": {
      const width = Math.max(min.width, (2 * (centre.x - point.x)) / frame.width);
      const height = Math.max(min.height, (2 * (centre.y - point.y)) / frame.height);
      const scale = Math.max(width / size.width, height / size.height);
      return resizeShape(shape, { width: size.width * scale, height: size.height * scale });
    }
    case "bottomRightScale":
      return resizeShape(shape, {
        width: Math.max(min.width, (2 * (point.x - centre.x)) / frame.width),
        height: Math.max(min.height, (2 * (point.y - centre.y)) / frame.height),
      });
    case "body":
      return moveShape(shape, { x: (to.x - from.x) / frame.width, y: (to.y - from.y) / frame.height });
  }
}

/** Keeps the centre on the picture, so that the learner can still reach the mask. */
function moveShape(shape: OcclusionShape, by: OcclusionPoint): OcclusionShape {
  const centre = centreOf(shape);
  const x = clamp(centre.x + by.x, 0, 1) - centre.x;
  const y = clamp(centre.y + by.y, 0, 1) - centre.y;
  const { left, top, right, bottom } = shape.bounds;
  return withBounds(shape, { left: left + x, top: top + y, right: right + x, bottom: bottom + y });
}

export function pinchShape(
  shape: OcclusionShape,
  { scale, turn }: { scale: number; turn: number },
): OcclusionShape {
  const { width, height } = sizeOf(shape);
  return {
    ...resizeShape(shape, {
      width: Math.max(Math.min(minSizeByPinch, width), width * scale),
      height: Math.max(Math.min(minSizeByPinch, height), height * scale),
    }),
    angle: shape.angle + turn,
  };
}

export function sizeOf({ bounds }: Pick<OcclusionShape, "bounds">): Size {
  return { width: bounds.right - bounds.left, height: bounds.bottom - bounds.top };
}

const centreOf = ({ bounds }: OcclusionShape): OcclusionPoint => ({
  x: (bounds.left + bounds.right) / 2,
  y: (bounds.top + bounds.bottom) / 2,
});

export const distance = (a: CanvasPoint, b: CanvasPoint) => Math.hypot(a.x - b.x, a.y - b.y);
