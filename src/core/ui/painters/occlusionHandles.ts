import type { OcclusionShape } from "../../text/OcclusionShape";

/** A point or a size in pixels of the canvas. */
export interface CanvasPoint {
  readonly x: number;
  readonly y: number;
}

/** The position of the picture inside the drawing. */
export interface PictureFrame {
  readonly left: number;
  readonly top: number;
  readonly width: number;
  readonly height: number;
}

/** The box of a mask on the canvas, before its rotation. */
export interface MaskBox extends PictureFrame {
  readonly centre: CanvasPoint;
}

export function maskBox({ bounds }: Pick<OcclusionShape, "bounds">, frame: PictureFrame): MaskBox {
  const left = frame.left + bounds.left * frame.width;
  const top = frame.top + bounds.top * frame.height;
  const width = (bounds.right - bounds.left) * frame.width;
  const height = (bounds.bottom - bounds.top) * frame.height;
  return { left, top, width, height, centre: { x: left + width / 2, y: top + height / 2 } };
}

const smallBox = 60;

/** The positions of a mask's three handles. Used for drawing them and for finding the touched one. */
export function occlusionHandles({ left, top, width, height, centre }: MaskBox) {
  const isCompact = width < smallBox || height < smallBox;
  return {
    isCompact,
    rotate: { x: centre.x, y: top - (isCompact ? 28 : 24) },
    topLeftScale: { x: left, y: top },
    bottomRightScale: { x: left + width, y: top + height },
  };
}
