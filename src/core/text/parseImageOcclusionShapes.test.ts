import { expect, it } from "vitest";
import { defaultOcclusionShape } from "./OcclusionShape";
import { occlusionShapesFromDivs, parseImageOcclusionShapes } from "./parseImageOcclusionShapes";

it("reads everything that the editor writes about a mask", () => {
  const field = [
    "{{c1::image-occlusion:rect:left=0.1:top=0.2:width=0.3:height=0.15:fill=#80ff5252:strokeWidth=0.05:angle=0.5:opacity=0.8:oi=TRUE:id=17}}",
    "{{c2::image-occlusion:polygon:left=0:top=0:width=1:height=1:points=0.1250,0.5000;bad;0.2,0.3:text=%E5%BF%83%3A%7D:fill=#0011ff}}",
    "{{c3::image-occlusion:ellipse}}",
  ].join("\n");
  const [rect, polygon, ellipse] = parseImageOcclusionShapes(field);
  expect(rect).toEqual({
    ...defaultOcclusionShape,
    id: "17",
    bounds: { left: 0.1, top: 0.2, right: 0.4, bottom: 0.35 },
    fill: "#ff525280",
    strokeWidth: 0.05,
    angle: 0.5,
    opacity: 0.8,
    hideAll: true,
  });
  expect(polygon).toMatchObject({
    ordinal: 2,
    kind: "polygon",
    points: [
      { x: 0.125, y: 0.5 },
      { x: 0.2, y: 0.3 },
    ],
    text: "心:}",
    fill: "#0011ff",
  });
  expect(ellipse).toEqual({ ...defaultOcclusionShape, ordinal: 3, kind: "ellipse" });
});

it.each([
  ["star:left=x:top=:fill=red:opacity=", {}],
  ["rect:left=0.5:left=abc", { bounds: { left: 0.5, top: 0, right: 0.5, bottom: 0 } }],
  ["text:text=100%", { kind: "text", text: "100%" }],
  [
    "ellipse:left=0.1:top=0.2:rx=0.2:ry=0.1:oi=1",
    { kind: "ellipse", bounds: { left: 0.1, top: 0.2, right: 0.5, bottom: 0.4 }, hideAll: true },
  ],
  [
    "polygon:points=.1,.2 .3,.4",
    {
      kind: "polygon",
      points: [
        { x: 0.1, y: 0.2 },
        { x: 0.3, y: 0.4 },
      ],
    },
  ],
])("uses defaults for what is invalid or missing in %s", (body, read) => {
  expect(parseImageOcclusionShapes(`{{c1::image-occlusion:${body}}}`)).toEqual([
    { ...defaultOcclusionShape, ...read },
  ]);
});

it("reads the masks of a rendered card side", () => {
  const html =
    '<img src="heart.png"><div class="cloze" data-ordinal="3,4" data-io-data="image-occlusion:text:text=a&amp;lt;b"></div>';
  expect(occlusionShapesFromDivs(html)).toEqual([
    { ...defaultOcclusionShape, ordinal: 3, kind: "text", text: "a&lt;b" },
  ]);
});
