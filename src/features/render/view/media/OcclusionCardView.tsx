import { useState } from "react";
import EyeOffIcon from "~icons/material-symbols/visibility-off-outline-rounded";
import EyeIcon from "~icons/material-symbols/visibility-outline-rounded";
import type { OcclusionShape } from "../../../../core/text/OcclusionShape";
import { classes } from "../../../../core/ui/classes";
import { isMaskShown, OcclusionReviewPainter } from "../../../../core/ui/painters/OcclusionReviewPainter";
import { useText } from "../../../../core/ui/useText";
import type { OcclusionContentToken } from "../../contentTokens";
import { describeAskedMask } from "../../describeAskedMask";
import { useCardSide } from "./CardSideContext";
import { giveSize } from "./giveSize";
import { MissingPicture } from "./MissingPicture";
import { PictureSource } from "./PictureSource";
import { texts } from "./texts";

/** The width of the SVG. It is close to a phone's width, so that lines are drawn as thick as specified. */
const drawingWidth = 360;

/** A picture with masks over it. A tap lifts one mask, the button below lifts all. */
export function OcclusionCardView({ token }: { token: OcclusionContentToken }) {
  return <PictureSource src={token.src}>{(url) => <MaskedPicture token={token} url={url} />}</PictureSource>;
}

function MaskedPicture({ token, url }: { token: OcclusionContentToken; url: string }) {
  const say = useText();
  const { isAnswerSide, isPreview, clozeOrdinal } = useCardSide();
  const [aspect, setAspect] = useState<number>();
  const [isBroken, setBroken] = useState(false);
  const [masksHidden, setMasksHidden] = useState(false);
  const [revealed, setRevealed] = useState<ReadonlySet<number>>(new Set());
  if (isBroken) return <MissingPicture name={token.src} />;

  const review = { ordinal: clozeOrdinal, isAnswerSide, masksHidden };
  const Eye = masksHidden ? EyeOffIcon : EyeIcon;
  const height = drawingWidth / (aspect ?? 1);
  const nameOf = (shape: OcclusionShape) =>
    !isAnswerSide && shape.ordinal === clozeOrdinal
      ? describeAskedMask(shape)
      : texts.toggleMask(shape.ordinal);
  const toggle = (index: number) => {
    const next = new Set(revealed);
    if (!next.delete(index)) next.add(index);
    setRevealed(next);
  };
  return (
    <span
      data-card-answer={isAnswerSide || undefined}
      className="mx-auto my-2 flex w-fit max-w-full flex-col items-end"
    >
      <span className="relative block overflow-hidden rounded-xl">
        <img
          src={url}
          alt=""
          referrerPolicy="no-referrer"
          // Hidden until the masks are drawn, or the answers would be visible for a moment.
          className={classes("block max-h-[60dvh] max-w-full bg-white", !aspect && "invisible")}
          onLoad={({ currentTarget: image }) => {
            giveSize(image);
            setAspect(image.naturalWidth / image.naturalHeight || 1);
          }}
          onError={() => setBroken(true)}
        />
        {aspect && (
          <svg
            aria-hidden
            viewBox={`0 0 ${drawingWidth} ${height}`}
            className="pointer-events-none absolute inset-0 size-full"
          >
            <OcclusionReviewPainter
              {...review}
              shapes={token.shapes}
              revealed={revealed}
              picture={{ left: 0, top: 0, width: drawingWidth, height }}
            />
          </svg>
        )}
        {!isPreview &&
          !masksHidden &&
          token.shapes.map(
            (shape, index) =>
              isMaskShown(shape, review) && (
                <button
                  key={index}
                  type="button"
                  aria-label={[say(nameOf(shape)), shape.text].filter(Boolean).join(" ")}
                  aria-pressed={!revealed.has(index)}
                  data-asked-mask={shape.ordinal === clozeOrdinal || undefined}
                  onClick={() => toggle(index)}
                  className="absolute min-h-8 min-w-8 -translate-1/2"
                  style={placeOf(shape)}
                />
              ),
          )}
      </span>
      {!isPreview && (
        <button
          type="button"
          aria-pressed={masksHidden}
          onClick={() => setMasksHidden(!masksHidden)}
          className="flex min-h-11 items-center gap-1.5 px-2 font-semibold text-muted text-sm"
        >
          <Eye aria-hidden className="text-lg" />
          {say(texts.toggleMasks)}
        </button>
      )}
    </span>
  );
}

function placeOf({ bounds: { left, top, right, bottom }, angle }: OcclusionShape) {
  const percent = (fraction: number) => `${fraction * 100}%`;
  return {
    left: percent((left + right) / 2),
    top: percent((top + bottom) / 2),
    width: percent(right - left),
    height: percent(bottom - top),
    rotate: angle ? `${angle}rad` : undefined,
  };
}
