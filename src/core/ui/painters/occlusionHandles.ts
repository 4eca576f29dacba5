import type { OcclusionShape } from "../../text/OcclusionShape";

/** A point or a size in pixels of the canvas. */
export interface CanvasPoint {
  readonly x: number;
  readonly y: number;
}

/** Where the picture lies inside the drawing. */
export interface PictureFrame {
  readonly left: number;
  readonly top: number;
  readonly width: number;
  readonly height: number;
}

/** A mask's box on the canvas, before it is turned about its centre. */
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

/** The three things one drags a mask by, where they are drawn and where a finger finds them. */
export function occlusionHandles({ left, top, width, height, centre }: MaskBox) {
  const isCompact = width < smallBox || height < smallBox;
  return {
    isCompact,
    rotate: { x: centre.x, y: top - (isCompact ? 28 : 24) },
    topLeftScale: { x: left, y: top },
    bottomRightScale: { x: left + width, y: top + height },
  };
}
