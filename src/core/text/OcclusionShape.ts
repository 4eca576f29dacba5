export const occlusionShapeKinds = ["rect", "ellipse", "polygon", "text", "pin", "brush"] as const;
type OcclusionShapeKind = (typeof occlusionShapeKinds)[number];

export interface OcclusionPoint {
  readonly x: number;
  readonly y: number;
}

/** One mask over a picture. Places and sizes are fractions of the picture: 0 is its left or top edge, 1 the other. */
export interface OcclusionShape {
  readonly id: string;
  /** The cloze number that the mask belongs to. */
  readonly ordinal: number;
  readonly kind: OcclusionShapeKind;
  readonly bounds: {
    readonly left: number;
    readonly top: number;
    readonly right: number;
    readonly bottom: number;
  };
  /** The outline of a polygon or a brush stroke. */
  readonly points?: readonly OcclusionPoint[];
  /** The label of a text mask. */
  readonly text?: string;
  /** A CSS colour: #rrggbb, or #rrggbbaa. */
  readonly fill: string;
  /** A fraction of the picture's width. */
  readonly strokeWidth: number;
  /** Radians, about the centre of the bounds. */
  readonly angle: number;
  readonly opacity: number;
  /** The mask stays on while another one of the note is asked. */
  readonly hideAll: boolean;
}

export const defaultOcclusionShape: OcclusionShape = {
  id: "",
  ordinal: 1,
  kind: "rect",
  bounds: { left: 0, top: 0, right: 0, bottom: 0 },
  fill: "#ff5252",
  strokeWidth: 0.02,
  angle: 0,
  opacity: 1,
  hideAll: false,
};

export function boundsAround(points: readonly OcclusionPoint[], margin = 0): OcclusionShape["bounds"] {
  // A stranger's mask may have more points than `Math.min` takes.
  const xs = points.map(({ x }) => x).sort((one, other) => one - other);
  const ys = points.map(({ y }) => y).sort((one, other) => one - other);
  return {
    left: xs[0]! - margin,
    top: ys[0]! - margin,
    right: xs.at(-1)! + margin,
    bottom: ys.at(-1)! + margin,
  };
}

/** Polygons of other apps have their points alone. */
export function withBoundsOfPoints(shape: OcclusionShape): OcclusionShape {
  const { left, top, right, bottom } = shape.bounds;
  const hasSize = right > left && bottom > top;
  return shape.points && !hasSize ? { ...shape, bounds: boundsAround(shape.points) } : shape;
}
