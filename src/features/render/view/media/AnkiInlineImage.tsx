import { type CSSProperties, useState } from "react";
import { attributeOf, isElement, parseHtml } from "../../../../core/text/html";
import { classes } from "../../../../core/ui/classes";
import { useText } from "../../../../core/ui/useText";
import { useCardSide } from "./CardSideContext";
import { giveSize } from "./giveSize";
import { ImageZoom } from "./ImageZoom";
import { MissingPicture } from "./MissingPicture";
import { PictureSource } from "./PictureSource";
import { texts } from "./texts";

interface AnkiInlineImageProps {
  /** As written in the card. */
  src: string;
  /** The `img` tag, for its size and description. */
  markup?: string;
  /** The size from the card's style sheets. */
  size?: CSSProperties;
  /** Whether it is a formula: black on a transparent background, and as large as the text. */
  isFormula?: boolean;
}

/** A picture in the text of a card. */
export function AnkiInlineImage(props: AnkiInlineImageProps) {
  return <PictureSource src={props.src}>{(url) => <Picture {...props} url={url} />}</PictureSource>;
}

/** In pixels. Smaller pictures are signs within a line; larger ones get a line of their own. */
const minFigureWidth = 96;

function Picture({ src, markup, size, isFormula, url }: AnkiInlineImageProps & { url: string }) {
  const say = useText();
  const { isPreview } = useCardSide();
  const [isFigure, setFigure] = useState(false);
  const [isBroken, setBroken] = useState(false);
  const [isZoomed, setZoomed] = useState(false);
  const { alt, ownSize } = readMarkup(markup);
  const isSized = ownSize !== undefined || size?.height !== undefined;
  if (isBroken) return <MissingPicture name={src} />;
  const isLarge = isFigure && !isFormula;
  return (
    <span className={classes("card-picture", isLarge && "card-figure")}>
      <img
        src={url}
        alt={alt}
        referrerPolicy="no-referrer"
        onLoad={({ currentTarget: image }) => {
          giveSize(image);
          setFigure(Math.min(image.naturalWidth, isSized ? image.width : Infinity) > minFigureWidth);
        }}
        onError={() => setBroken(true)}
        className={isFormula ? "card-formula-picture" : undefined}
        style={{ ...size, ...ownSize }}
      />
      {isLarge && !isPreview && (
        <button
          type="button"
          aria-label={say(texts.enlargePicture)}
          onClick={() => setZoomed(true)}
          className="absolute inset-0"
        />
      )}
      {isZoomed && <ImageZoom url={url} onClose={() => setZoomed(false)} />}
    </span>
  );
}

function readMarkup(markup = ""): { alt: string; ownSize?: CSSProperties } {
  const image = parseHtml(markup).find(isElement);
  if (!image) return { alt: "" };
  const style = attributeOf(image, "style") ?? "";
  const read = (side: "width" | "height") => {
    const length = new RegExp(`(?:^|[;\\s])${side}:\\s*([\\d.]+(?:px|%|em|rem|ex))`, "i").exec(style)?.[1];
    const value = length ?? attributeOf(image, side) ?? "";
    if (!/^[\d.]+(px|%|em|rem|ex)?$/.test(value)) return undefined;
    return { [side]: /\d$/.test(value) ? `${value}px` : value };
  };
  // With both sides set, a picture that is wider than the card would be distorted.
  return { alt: attributeOf(image, "alt") ?? "", ownSize: read("width") ?? read("height") };
}
