import { decodePercent } from "./decodePercent";
import { decodeEntities } from "./html";
import {
  defaultOcclusionShape,
  type OcclusionPoint,
  type OcclusionShape,
  occlusionShapeKinds,
} from "./OcclusionShape";

/** Reads the masks of a field, in order: `{{c1::image-occlusion:rect:left=0.1:top=0.2:…}}`. */
export function parseImageOcclusionShapes(text: string): OcclusionShape[] {
  const markers = text.matchAll(/\{\{c(\d+)::image-occlusion:([^{}]+)\}\}/gi);
  return Array.from(markers, ([, ordinal, body]) => readShape(Number(ordinal), body!));
}

/**
 * Reads the masks of a rendered card side, where each is an empty element with its marker in an attribute.
 */
export function occlusionShapesFromDivs(html: string): OcclusionShape[] {
  return Array.from(html.matchAll(/<div[^<>]*data-io-data="([^"]+)"[^<>]*>/g), ([tag, data]) => {
    const ordinal = /data-ordinal="\s*(\d+)/.exec(tag)?.[1] ?? "1";
    return readShape(Number(ordinal), decodeEntities(data!).replace(/^image-occlusion:/, ""));
  });
}

/** Reads a shape such as "rect:left=0.1:top=0.2". Invalid properties keep their defaults. */
function readShape(ordinal: number, body: string): OcclusionShape {
  const [kindName = "", ...properties] = body.split(":");
  const kind = occlusionShapeKinds.find((name) => name === kindName.toLowerCase()) ?? "rect";
  const place = { left: 0, top: 0, width: 0, height: 0 };
  const shape = { ...defaultOcclusionShape, ordinal, kind };
  for (const property of properties) {
    const [, name = "", value = ""] = /^([^=]*)=(.*)$/s.exec(property) ?? [];
    switch (name.toLowerCase()) {
      case "left":
      case "top":
      case "width":
      case "height": {
        const side = name.toLowerCase() as keyof typeof place;
        place[side] = parseReal(value) ?? place[side];
        break;
      }
      // Other apps store the radii of an ellipse.
      case "rx":
        place.width = 2 * (parseReal(value) ?? 0);
        break;
      case "ry":
        place.height = 2 * (parseReal(value) ?? 0);
        break;
      case "fill":
      case "color":
        shape.fill = parseFill(value) ?? shape.fill;
        break;
      case "strokewidth":
      case "stroke_width":
        shape.strokeWidth = parseReal(value) ?? shape.strokeWidth;
        break;
      case "angle":
        shape.angle = parseReal(value) ?? shape.angle;
        break;
      case "opacity":
      case "alpha":
        shape.opacity = parseReal(value) ?? shape.opacity;
        break;
      case "oi":
      case "hideall":
      case "hide_all":
        shape.hideAll = /^(true|1)$/i.test(value);
        break;
      case "text":
        shape.text = decodePercent(value);
        break;
      case "id":
        shape.id = value;
        break;
      case "points":
        shape.points = parsePoints(value);
        break;
    }
  }
  const { left, top, width, height } = place;
  return { ...shape, bounds: { left, top, right: left + width, bottom: top + height } };
}

function parseReal(text: string): number | undefined {
  const value = text.trim() === "" ? Number.NaN : Number(text);
  return Number.isFinite(value) ? value : undefined;
}

/** Converts a colour to CSS. Fields have #rrggbb or #aarrggbb, but CSS expects the opacity at the end. */
function parseFill(text: string): string | undefined {
  const [, alpha = "", color] = /^([\da-f]{2})?([\da-f]{6})$/i.exec(text.replaceAll("#", "").trim()) ?? [];
  return color && `#${color}${alpha}`.toLowerCase();
}

/** Reads "x,y;x,y". Other apps separate the pairs with spaces. */
function parsePoints(text: string): OcclusionPoint[] | undefined {
  const points = text.split(/[;\s]/).flatMap((pair) => {
    const [x, y, ...more] = pair.split(",").map(parseReal);
    return x === undefined || y === undefined || more.length > 0 ? [] : [{ x, y }];
  });
  return points.length ? points : undefined;
}
