import { useState } from "react";
import type { OcclusionShape } from "../../../core/text/OcclusionShape";
import { classes } from "../../../core/ui/classes";
import { OcclusionEditorPainter } from "../../../core/ui/painters/OcclusionEditorPainter";

interface MaskedPictureViewProps {
  url: string;
  shapes: readonly OcclusionShape[];
  /** Limits the size of the picture. */
  className?: string;
}

/** In the SVG's own units. About the width of a phone, so that lines are as thick as intended. */
const drawingWidth = 360;

/** Shows a whole picture with its masks, read-only. */
export function MaskedPictureView({ url, shapes, className }: MaskedPictureViewProps) {
  const [aspect, setAspect] = useState<number>();
  const height = drawingWidth / (aspect ?? 1);
  return (
    <span className="relative block">
      <img
        src={url}
        alt=""
        className={classes("block max-w-full", className)}
        onLoad={({ currentTarget: image }) => setAspect(image.naturalWidth / image.naturalHeight || 1)}
      />
      {aspect && (
        <svg
          aria-hidden
          viewBox={`0 0 ${drawingWidth} ${height}`}
          className="pointer-events-none absolute inset-0 size-full overflow-visible"
        >
          <OcclusionEditorPainter
            shapes={shapes}
            picture={{ left: 0, top: 0, width: drawingWidth, height }}
          />
        </svg>
      )}
    </span>
  );
}
