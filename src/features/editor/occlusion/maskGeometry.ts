import { clamp } from "../../../core/text/clamp";
import type { OcclusionPoint, OcclusionShape } from "../../../core/text/OcclusionShape";
import {
  type CanvasPoint,
  maskBox,
  occlusionHandles,
  type PictureFrame,
} from "../../../core/ui/painters/occlusionHandles";

/** Where masks lie, what a finger touches and what its movement makes of them. Nothing here remembers anything. */

export interface Size {
  readonly width: number;
  readonly height: number;
}

export type OcclusionHandle = "rotate" | "topLeftScale" | "bottomRightScale" | "body";

/** What part of the picture is seen: magnified about the middle of the canvas, then moved. */
export interface PictureView {
  readonly zoom: number;
  readonly x: number;
  readonly y: number;
}

export const wholePicture: PictureView = { zoom: 1, x: 0, y: 0 };
const largestZoom = 8;

/** The whole picture, as large as it fits. Before its size is known, it has that of the canvas. */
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

/** The nearest view that shows no more emptiness than there must be. */
export function boundedView(canvas: Size, picture: Size, { zoom, x, y }: PictureView): PictureView {
  const fitted = fittedSize(canvas, picture);
  const bounded = clamp(zoom, 1, largestZoom);
  const roomX = Math.max(0, (fitted.width * bounded - canvas.width) / 2);
  const roomY = Math.max(0, (fitted.height * bounded - canvas.height) / 2);
  return { zoom: bounded, x: clamp(x, -roomX, roomX), y: clamp(y, -roomY, roomY) };
}

/** The view in which what lay under `from` lies under `to`, magnified by `scale`. */
export function movedView(
  canvas: Size,
  view: PictureView,
  { from, to, scale }: { from: CanvasPoint; to: CanvasPoint; scale: number },
): PictureView {
  const zoom = clamp(view.zoom * scale, 1, largestZoom);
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

/** The point as the mask sees it, which is turned about its centre. */
function unturned(point: CanvasPoint, centre: CanvasPoint, angle: number): CanvasPoint {
  const [x, y] = [point.x - centre.x, point.y - centre.y];
  const [cos, sin] = [Math.cos(-angle), Math.sin(-angle)];
  return { x: centre.x + x * cos - y * sin, y: centre.y + x * sin + y * cos };
}

export function isInside(shape: OcclusionShape, frame: PictureFrame, point: CanvasPoint): boolean {
  const { left, top, width, height, centre } = maskBox(shape, frame);
  const { x, y } = unturned(point, centre, shape.angle);
  return x >= left && x < left + width && y >= top && y < top + height;
}

/** The last one drawn lies on top. */
export function shapeAt(
  shapes: readonly OcclusionShape[],
  frame: PictureFrame,
  point: CanvasPoint,
): OcclusionShape | undefined {
  return shapes.findLast((shape) => isInside(shape, frame, point));
}

const fingerReach = 24;

/** What a finger on the selected mask takes hold of. A small mask is mostly handles; its middle still moves it. */
export function handleAt(
  shape: OcclusionShape,
  frame: PictureFrame,
  finger: CanvasPoint,
): OcclusionHandle | undefined {
  const box = maskBox(shape, frame);
  const point = unturned(finger, box.centre, shape.angle);
  const inside = isInside(shape, frame, finger);
  const reach = inside ? Math.min(fingerReach, distance(point, box.centre)) : fingerReach;
  const places = occlusionHandles(box);
  const handles = ["rotate", "topLeftScale", "bottomRightScale"] as const;
  const found = handles.find((handle) => distance(point, places[handle]) < reach);
  return found ?? (inside ? "body" : undefined);
}

/** The same mask in other bounds; what it was drawn with moves and stretches along. */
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

/** The same mask in another size, about its centre. */
function resized(shape: OcclusionShape, { width, height }: Size): OcclusionShape {
  const { x, y } = centreOf(shape);
  return withBounds(shape, {
    left: x - width / 2,
    top: y - height / 2,
    right: x + width / 2,
    bottom: y + height / 2,
  });
}

/** No mask is made smaller than this by accident; one that was drawn smaller may stay so. */
const smallestByDrag = 0.04;
const smallestByPinch = 0.03;

/** The mask after a finger has dragged one of its handles to a point. */
export function draggedHandle(
  shape: OcclusionShape,
  frame: PictureFrame,
  { handle, from, to }: { handle: OcclusionHandle; from: CanvasPoint; to: CanvasPoint },
): OcclusionShape {
  const { centre } = maskBox(shape, frame);
  const size = sizeOf(shape);
  const least = {
    width: Math.min(smallestByDrag, size.width),
    height: Math.min(smallestByDrag, size.height),
  };
  const point = unturned(to, centre, shape.angle);
  switch (handle) {
    case "rotate":
      return { ...shape, angle: Math.atan2(to.y - centre.y, to.x - centre.x) + Math.PI / 2 };
    case "topLeftScale": {
      const width = Math.max(least.width, (2 * (centre.x - point.x)) / frame.width);
      const height = Math.max(least.height, (2 * (centre.y - point.y)) / frame.height);
      const scale = Math.max(width / size.width, height / size.height);
      return resized(shape, { width: size.width * scale, height: size.height * scale });
    }
    case "bottomRightScale":
      return resized(shape, {
        width: Math.max(least.width, (2 * (point.x - centre.x)) / frame.width),
        height: Math.max(least.height, (2 * (point.y - centre.y)) / frame.height),
      });
    case "body":
      return moved(shape, { x: (to.x - from.x) / frame.width, y: (to.y - from.y) / frame.height });
  }
}

/** Its centre stays on the picture, so that a finger finds it again. */
function moved(shape: OcclusionShape, by: OcclusionPoint): OcclusionShape {
  const centre = centreOf(shape);
  const x = clamp(centre.x + by.x, 0, 1) - centre.x;
  const y = clamp(centre.y + by.y, 0, 1) - centre.y;
  const { left, top, right, bottom } = shape.bounds;
  return withBounds(shape, { left: left + x, top: top + y, right: right + x, bottom: bottom + y });
}

export function pinched(
  shape: OcclusionShape,
  { scale, turn }: { scale: number; turn: number },
): OcclusionShape {
  const { width, height } = sizeOf(shape);
  return {
    ...resized(shape, {
      width: Math.max(Math.min(smallestByPinch, width), width * scale),
      height: Math.max(Math.min(smallestByPinch, height), height * scale),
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
