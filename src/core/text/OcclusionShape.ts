export const occlusionShapeKinds = ["rect", "ellipse", "polygon", "text", "pin", "brush"] as const;
type OcclusionShapeKind = (typeof occlusionShapeKinds)[number];

export interface OcclusionPoint {
  readonly x: number;
  readonly y: number;
}

/** A mask on a picture. Positions and sizes are fractions of the picture, from its upper left corner. */
export interface OcclusionShape {
  readonly id: string;
  /** The number of the cloze card that the mask belongs to. */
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
  /** In radians, around the centre of `bounds`. */
  readonly angle: number;
  readonly opacity: number;
  /** Whether the mask also stays on while another one is asked. */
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
  // Sorted, since an imported mask may have more points than `Math.min` accepts as arguments.
  const xs = points.map(({ x }) => x).sort((one, other) => one - other);
  const ys = points.map(({ y }) => y).sort((one, other) => one - other);
  return {
    left: xs[0]! - margin,
    top: ys[0]! - margin,
    right: xs.at(-1)! + margin,
    bottom: ys.at(-1)! + margin,
  };
}

/** Calculates missing bounds: other apps store only the points of polygons. */
export function withBoundsOfPoints(shape: OcclusionShape): OcclusionShape {
  const { left, top, right, bottom } = shape.bounds;
  const hasSize = right > left && bottom > top;
  return shape.points && !hasSize ? { ...shape, bounds: boundsAround(shape.points) } : shape;
}
