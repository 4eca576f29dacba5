import { clamp } from "../../core/text/clamp";
import type { OcclusionShape } from "../../core/text/OcclusionShape";
import type { Text } from "../../core/text/Text";
import { texts } from "./texts";

/** Rows from top to bottom, each from left to right. */
const places: readonly (readonly Text[])[] = [
  [
    { zh: "左上方", en: "at the top left" },
    { zh: "上方", en: "at the top" },
    { zh: "右上方", en: "at the top right" },
  ],
  [
    { zh: "左侧", en: "on the left" },
    { zh: "中间", en: "in the middle" },
    { zh: "右侧", en: "on the right" },
  ],
  [
    { zh: "左下方", en: "at the bottom left" },
    { zh: "下方", en: "at the bottom" },
    { zh: "右下方", en: "at the bottom right" },
  ],
];

/** For screen readers: describes where the mask is that the card asks for. Others see it by its border. */
export function describeAskedMask({ ordinal, bounds: { left, top, right, bottom } }: OcclusionShape): Text {
  const thirdOf = (start: number, end: number) => clamp(Math.floor(((start + end) / 2) * 3), 0, 2);
  return texts.askedMask(ordinal, places[thirdOf(top, bottom)]![thirdOf(left, right)]!);
}
