import { expect, it } from "vitest";
import { clipTrack, timeLabels, waveformBars } from "./clipPainting";

it("makes a minute wider than a phone, and maps positions back to times", () => {
  const track = clipTrack({ width: 360, zoom: 1, length: 60 });
  expect([track.width, track.contentWidth]).toEqual([1200, 1272]);
  expect(track.timeAt(track.xAt(42))).toBeCloseTo(42);
  expect(track.timeAt(-5)).toBe(0);
});

it("draws a clip without length at the margin", () => {
  const track = clipTrack({ width: 360, zoom: 1, length: 0 });
  expect([track.xAt(3), track.timeAt(200), timeLabels(track)]).toEqual([36, 0, []]);
});

it.each([
  [0.5, ["00:00", "00:05", "00:10"]],
  [1, ["00:00", "00:05", "00:10"]],
  [2, ["00:00", "00:02", "00:04"]],
])("at zoom %d the labels begin with %j", (zoom, labels) => {
  const track = clipTrack({ width: 100, zoom, length: 30 });
  expect(
    timeLabels(track)
      .slice(0, 3)
      .map(({ label }) => label),
  ).toEqual(labels);
});

it("draws silence as dots", () => {
  const track = clipTrack({ width: 25, zoom: 1, length: 1 });
  expect(waveformBars([0, 1], track, 120)).toBe("M4.0 59.5v1.0M9.0 59.5v1.0M14.0 19.5v81.0M19.0 19.5v81.0");
});
