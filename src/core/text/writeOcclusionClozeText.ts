import type { OcclusionShape } from "./OcclusionShape";

/** Writes masks for a field, one marker per line. `parseImageOcclusionShapes` reads them. */
export function writeOcclusionClozeText(shapes: readonly OcclusionShape[]): string {
  return shapes.map(marker).join("\n");
}

function marker(shape: OcclusionShape): string {
  const { left, top, right, bottom } = shape.bounds;
  const points = shape.points?.map(({ x, y }) => `${finite(x).toFixed(4)},${finite(y).toFixed(4)}`).join(";");
  const properties = [
    `left=${real(left)}`,
    `top=${real(top)}`,
    `width=${real(right - left)}`,
    `height=${real(bottom - top)}`,
    points && `points=${points}`,
    // Half an emoji cannot be encoded. `toWellFormed` would do the same, but Firefox 115 does not have it.
    shape.text && `text=${encodeURIComponent(shape.text.replace(/\p{Surrogate}/gu, "\ufffd"))}`,
    `fill=${fieldColour(shape.fill)}`,
    `strokeWidth=${real(shape.strokeWidth)}`,
    shape.angle !== 0 && `angle=${real(shape.angle)}`,
    shape.opacity !== 1 && `opacity=${real(shape.opacity)}`,
    `oi=${shape.hideAll}`,
    shape.id && `id=${shape.id}`,
  ];
  return `{{c${shape.ordinal}::image-occlusion:${[shape.kind, ...properties.filter(Boolean)].join(":")}}}`;
}

/** Other apps would accept "NaN" as a number, and not show the mask. */
const finite = (value: number) => (Number.isFinite(value) ? value : 0);

/** Formats a number with a decimal point or an exponent, as other apps expect. */
function real(value: number): string {
  const text = String(finite(value));
  return /^-?\d+$/.test(text) ? `${text}.0` : text;
}

/** Converts a CSS colour. Fields have the opacity at the start, CSS at the end. */
function fieldColour(fill: string): string {
  const [, color = "ff5252", alpha = "ff"] = /^#([\da-f]{6})([\da-f]{2})?$/i.exec(fill) ?? [];
  return `#${alpha === "ff" ? "" : alpha}${color}`.toLowerCase();
}
