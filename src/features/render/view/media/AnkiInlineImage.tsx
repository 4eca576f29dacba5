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
  /** The `img` tag, for its width and description. */
  markup?: string;
  /** As the card's style sheets want it. */
  size?: CSSProperties;
  /** A formula that comes as a picture: black on nothing, and as large as the text. */
  isFormula?: boolean;
}

/** A picture of the card in its text. */
export function AnkiInlineImage(props: AnkiInlineImageProps) {
  return <PictureSource src={props.src}>{(url) => <Picture {...props} url={url} />}</PictureSource>;
}

/** Smaller ones are signs within a line, larger ones stand by themselves. */
const figureWidth = 96;

function Picture({ src, markup, size, isFormula, url }: AnkiInlineImageProps & { url: string }) {
  const say = useText();
  const { isPreview } = useCardSide();
  const [isFigure, setFigure] = useState(false);
  const [isBroken, setBroken] = useState(false);
  const [isZoomed, setZoomed] = useState(false);
  const { alt, width } = readMarkup(markup);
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
          setFigure(Math.min(image.naturalWidth, size?.height ? image.width : Infinity) > figureWidth);
        }}
        onError={() => setBroken(true)}
        className={isFormula ? "card-formula-picture" : undefined}
        style={{ ...size, ...width }}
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

function readMarkup(markup = ""): { alt: string; width?: CSSProperties } {
  const image = parseHtml(markup).find(isElement);
  if (!image) return { alt: "" };
  const style = attributeOf(image, "style") ?? "";
  const width =
    /(?:^|[;\s])width:\s*([\d.]+(?:px|%|em|rem))/i.exec(style)?.[1] ?? attributeOf(image, "width");
  return {
    alt: attributeOf(image, "alt") ?? "",
    width:
      width && /^[\d.]+(px|%|em|rem)?$/.test(width)
        ? { width: /\d$/.test(width) ? `${width}px` : width }
        : undefined,
  };
}
