import { memo } from "react";
import type { OcclusionShape } from "../../text/OcclusionShape";
import { commonTexts } from "../commonTexts";
import { useText } from "../useText";
import { MaskText } from "./MaskText";
import { OcclusionMask } from "./OcclusionMask";
import { type MaskBox, maskBox, occlusionHandles, type PictureFrame } from "./occlusionHandles";

interface OcclusionEditorPainterProps {
  shapes: readonly OcclusionShape[];
  selectedId?: string;
  /** The mask that is being drawn. */
  draft?: OcclusionShape;
  picture: PictureFrame;
}

const selection = "#2563eb";

/** The masks in the editor, as content of an `svg` above the picture. */
export function OcclusionEditorPainter({ shapes, selectedId, draft, picture }: OcclusionEditorPainterProps) {
  return (
    <>
      {shapes.map((shape, index) => (
        <EditedMask
          key={shape.id || index}
          shape={shape}
          picture={picture}
          isSelected={shape.id === selectedId}
        />
      ))}
      {draft && <EditedMask shape={draft} picture={picture} isDraft />}
    </>
  );
}

interface EditedMaskProps {
  shape: OcclusionShape;
  picture: PictureFrame;
  isSelected?: boolean;
  isDraft?: boolean;
}

/** Memoized: while one mask is dragged, there may be fifty others. */
const EditedMask = memo(function EditedMask({ shape, picture, isSelected, isDraft }: EditedMaskProps) {
  const say = useText();
  const box = maskBox(shape, picture);
  const opacity = Math.min(Math.max(shape.opacity, 0.05), 1) * (isDraft ? 0.4 : 1);
  const isLabel = shape.kind === "text" || shape.kind === "pin";
  const isPathLost = ["polygon", "brush"].includes(shape.kind) && (shape.points?.length ?? 0) < 2;
  return (
    <>
      <OcclusionMask
        // Without its outline, the mask is shown as a rectangle, so that the learner can delete it.
        shape={isPathLost ? { ...shape, kind: "rect" } : shape}
        picture={picture}
        pinRadius={14}
        cornerRadius={shape.kind === "text" ? 6 : 4}
        fill={shape.fill}
        fillOpacity={shape.kind === "text" ? 0.85 * opacity : opacity}
        stroke={isSelected ? selection : isLabel ? "white" : shape.fill}
        strokeOpacity={Math.max(0.3, opacity)}
        strokeWidth={shape.kind === "pin" ? 2 : isSelected ? 2.5 : 1.5}
      />
      <g
        transform={
          shape.angle ? `rotate(${(shape.angle * 180) / Math.PI} ${box.centre.x} ${box.centre.y})` : undefined
        }
      >
        {shape.kind === "pin" && <circle cx={box.centre.x} cy={box.centre.y} r={5} fill="white" />}
        {shape.kind === "text" && <MaskText box={box} text={shape.text || say(commonTexts.textMask)} />}
        {!isDraft && <OrdinalLabel box={box} label={`c${shape.ordinal}`} />}
        {isSelected && <Handles box={box} />}
      </g>
    </>
  );
});

function OrdinalLabel({ box, label }: { box: MaskBox; label: string }) {
  const width = label.length * 6.4 + 8;
  const height = 16;
  const left = box.left - 2;
  const top = box.top + 2 - height;
  return (
    <>
      <rect x={left} y={top} width={width} height={height} rx={4} fill="#1e293b" />
      <text x={left + 4} y={top + 11.5} fill="white" fontSize={10} fontWeight={700}>
        {label}
      </text>
    </>
  );
}

function Handles({ box }: { box: MaskBox }) {
  const { isCompact, rotate, topLeftScale, bottomRightScale } = occlusionHandles(box);
  return (
    <>
      <g fill="none" stroke={selection} strokeWidth={isCompact ? 1 : 1.5}>
        <rect x={box.left} y={box.top} width={Math.max(0, box.width)} height={Math.max(0, box.height)} />
        <line x1={rotate.x} y1={rotate.y} x2={rotate.x} y2={box.top} strokeWidth={1.2} />
      </g>
      {[
        { at: rotate, radius: isCompact ? 6 : 8, dot: isCompact ? 2 : 3 },
        { at: topLeftScale, radius: isCompact ? 5 : 7, dot: isCompact ? 2 : 2.5 },
        { at: bottomRightScale, radius: isCompact ? 5 : 7, dot: isCompact ? 2 : 2.5 },
      ].map(({ at, radius, dot }, index) => (
        <g key={index}>
          <circle
            cx={at.x}
            cy={at.y}
            r={radius}
            fill={selection}
            stroke="white"
            strokeWidth={isCompact ? 1.2 : 1.8}
          />
          <circle cx={at.x} cy={at.y} r={dot} fill="white" />
        </g>
      ))}
    </>
  );
}
