import { expect, it } from "vitest";
import { defaultOcclusionShape, type OcclusionShape } from "./OcclusionShape";
import { parseImageOcclusionShapes } from "./parseImageOcclusionShapes";
import { writeOcclusionClozeText } from "./writeOcclusionClozeText";

const box = { left: 0.125, top: 0.25, right: 0.375, bottom: 0.5 };

it("writes a mask in the format of fields", () => {
  const shape = {
    ...defaultOcclusionShape,
    ordinal: 2,
    bounds: { left: 0, top: 0.25, right: 1, bottom: 0.5 },
  };
  expect(writeOcclusionClozeText([shape])).toBe(
    "{{c2::image-occlusion:rect:left=0.0:top=0.25:width=1.0:height=0.25:fill=#ff5252:strokeWidth=0.02:oi=false}}",
  );
});

it("writes masks that can be read again", () => {
  const shapes: OcclusionShape[] = [
    {
      ...defaultOcclusionShape,
      bounds: box,
      kind: "text",
      text: "50% {{c1::x}} a:b;c=d 北京 '!'",
      id: "17",
      fill: "#ff525280",
    },
    {
      ...defaultOcclusionShape,
      bounds: box,
      kind: "ellipse",
      ordinal: 3,
      angle: -0.5,
      opacity: 0.35,
      hideAll: true,
    },
    {
      ...defaultOcclusionShape,
      bounds: box,
      kind: "brush",
      ordinal: 7,
      points: [
        { x: 0.125, y: 0.25 },
        { x: 0.375, y: 0.5 },
      ],
    },
  ];
  expect(parseImageOcclusionShapes(writeOcclusionClozeText(shapes))).toEqual(shapes);
});

it("never writes NaN or Infinity", () => {
  const shape = {
    ...defaultOcclusionShape,
    bounds: { ...box, right: Number.NaN },
    angle: Number.POSITIVE_INFINITY,
  };
  expect(writeOcclusionClozeText([shape])).not.toMatch(/NaN|Infinity/);
});
