import { expect, it } from "vitest";
import { relativeTimeLabel } from "./relativeTimeLabel";

const hour = 3_600_000;

it.each([
  { elapsed: 400 * 24 * hour, zh: "1年前", en: "1 year ago" },
  { elapsed: 365 * 24 * hour, zh: "12个月前", en: "12 months ago" },
  { elapsed: 45 * 24 * hour, zh: "1个月前", en: "1 month ago" },
  { elapsed: 3 * 24 * hour, zh: "3天前", en: "3 days ago" },
  { elapsed: 5 * hour, zh: "5小时前", en: "5 hours ago" },
  { elapsed: hour / 2, zh: "30分钟前", en: "30 minutes ago" },
  { elapsed: 30_000, zh: "刚刚", en: "Just now" },
  // The phone's clock was ahead when the note was changed.
  { elapsed: -hour, zh: "刚刚", en: "Just now" },
])("says $en", ({ elapsed, ...text }) => {
  expect(relativeTimeLabel(0, elapsed)).toEqual(text);
});
