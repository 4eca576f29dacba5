import type { SVGProps } from "react";
import type { OcclusionShape } from "../../text/OcclusionShape";
import { MaskText } from "./MaskText";
import { OcclusionMask } from "./OcclusionMask";
import { maskBox, type PictureFrame } from "./occlusionHandles";

export interface OcclusionReview {
  /** The cloze number of the current card. */
  ordinal: number;
  isAnswerSide: boolean;
  /** Whether all masks are lifted. */
  masksHidden: boolean;
}

interface OcclusionReviewPainterProps extends OcclusionReview {
  shapes: readonly OcclusionShape[];
  picture: PictureFrame;
  /** The indexes of the masks that the learner has lifted. */
  revealed: ReadonlySet<number>;
}

const ownOutline = "#1d4ed8";

/** Other apps write texts on the picture. These have a position but no size, and are always shown. */
const isWriting = ({ kind, bounds }: OcclusionShape) => kind === "text" && bounds.right <= bounds.left;

/** Masks of other cards are only drawn if all masks are lifted, or if they stay on for every card. */
export function isMaskShown(shape: OcclusionShape, { ordinal, masksHidden }: OcclusionReview): boolean {
  return !isWriting(shape) && (masksHidden || shape.hideAll || shape.ordinal === ordinal);
}

/** The masks of a card during study, as content of an `svg` above the picture. */
export function OcclusionReviewPainter({
  shapes,
  picture,
  revealed,
  ...review
}: OcclusionReviewPainterProps) {
  return shapes.map((shape, index) => {
    if (isWriting(shape)) return <Writing key={index} shape={shape} picture={picture} />;
    if (!isMaskShown(shape, review)) return null;
    const isLifted = review.masksHidden || revealed.has(index);
    const isOpen = isLifted || (review.isAnswerSide && shape.ordinal === review.ordinal);
    return (
      <OcclusionMask
        key={index}
        shape={shape}
        picture={picture}
        pinRadius={12}
        {...(isLifted ? liftedLook(shape) : maskLook(shape, review))}
      >
        {shape.text && !isOpen && <MaskText box={maskBox(shape, picture)} text={shape.text} />}
      </OcclusionMask>
    );
  });
}

function Writing({ shape, picture }: { shape: OcclusionShape; picture: PictureFrame }) {
  const { left, top } = maskBox(shape, picture);
  return (
    <foreignObject
      x={left}
      y={top}
      width={Math.max(0, picture.left + picture.width - left)}
      height={Math.max(0, picture.top + picture.height - top)}
    >
      <div className="w-fit rounded-sm bg-white/90 px-1 font-semibold text-[12px] text-black leading-tight">
        {shape.text}
      </div>
    </foreignObject>
  );
}

type Look = Pick<
  SVGProps<SVGGElement>,
  "fill" | "fillOpacity" | "stroke" | "strokeOpacity" | "strokeWidth" | "strokeDasharray"
>;

const liftedLook = ({ fill }: OcclusionShape): Look => ({
  fill,
  fillOpacity: 0.06,
  stroke: fill,
  strokeOpacity: 0.45,
  strokeWidth: 1.2,
  strokeDasharray: "4 3",
});

function maskLook(shape: OcclusionShape, { ordinal, isAnswerSide }: OcclusionReview): Look {
  const isOwn = shape.ordinal === ordinal;
  // Opaque: at 0.95, dark text would be readable through the mask.
  const fillOpacity = Math.min(Math.max((isOwn && isAnswerSide ? 0.25 : 1) * shape.opacity, 0.05), 1);
  return {
    fill: shape.fill,
    fillOpacity,
    stroke: isOwn ? ownOutline : shape.fill,
    strokeOpacity: Math.max(0.2, fillOpacity),
    strokeWidth: shape.kind === "text" ? 0 : isOwn ? 2.5 : 1.5,
  };
}
