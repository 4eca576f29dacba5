import type { SVGProps } from "react";
import type { OcclusionShape } from "../../text/OcclusionShape";
import type { PictureFrame } from "./occlusionHandles";

interface OcclusionMaskProps extends SVGProps<SVGGElement> {
  shape: OcclusionShape;
  picture: PictureFrame;
  pinRadius: number;
  cornerRadius?: number;
}

/** The outline of a mask, rotated and placed on the picture. The caller sets fill and stroke. */
export function OcclusionMask({
  shape,
  picture,
  pinRadius,
  cornerRadius = 4,
  children,
  ...look
}: OcclusionMaskProps) {
  const x = (fraction: number) => picture.left + fraction * picture.width;
  const y = (fraction: number) => picture.top + fraction * picture.height;
  const { left, top, right, bottom } = shape.bounds;
  const centre = { x: x((left + right) / 2), y: y((top + bottom) / 2) };
  const points = shape.points ?? [];
  const path = points.map((point) => `${x(point.x)},${y(point.y)}`).join(" ");
  return (
    <g
      transform={shape.angle ? `rotate(${(shape.angle * 180) / Math.PI} ${centre.x} ${centre.y})` : undefined}
      {...look}
    >
      {shape.kind === "ellipse" ? (
        <ellipse cx={centre.x} cy={centre.y} rx={x(right) - centre.x} ry={y(bottom) - centre.y} />
      ) : shape.kind === "pin" ? (
        <circle cx={centre.x} cy={centre.y} r={pinRadius} />
      ) : shape.kind === "polygon" ? (
        points.length > 1 && <polygon points={path} />
      ) : shape.kind === "brush" ? (
        points.length > 1 && (
          <polyline
            points={path}
            fill="none"
            stroke={shape.fill}
            strokeOpacity={look.fillOpacity}
            strokeDasharray="none"
            strokeWidth={Math.max(3, shape.strokeWidth * picture.width)}
            strokeLinecap="round"
            strokeLinejoin="round"
          />
        )
      ) : (
        <rect
          x={x(left)}
          y={y(top)}
          width={Math.max(0, x(right) - x(left))}
          height={Math.max(0, y(bottom) - y(top))}
          rx={cornerRadius}
        />
      )}
      {children}
    </g>
  );
}
