import { expect, it } from "vitest";
import { isProgressive } from "./isProgressive";
import { memoryHealthBand, memoryHealthScore } from "./memoryHealth";
import { scheduledIntervalText } from "./texts";

it.each([
  [{ lapses: 0, factor: 2500 }, 85, "85% Excellent"],
  [{ lapses: 2, factor: 2500 }, 69, "69% Needs Attention"],
  [{ lapses: 1, factor: 1300 }, 63, "63% Needs Attention"],
  [{ lapses: 0, factor: 4000 }, 99, "99% Excellent"],
  [{ lapses: 10, factor: 2500 }, 30, "30% Needs Attention"],
  // Cards that were made in this app have no ease factor.
  [{ lapses: 0, factor: 0 }, 85, "85% Excellent"],
  [{ lapses: 1, factor: 0 }, 77, "77% Good"],
])("rates the memory health of %o", (card, score, label) => {
  expect(memoryHealthScore(card)).toBe(score);
  expect(memoryHealthBand(score)(score).en).toBe(label);
});

it.each([
  [{ ease: 1, ivl: 3, lastIvl: 1 }, false],
  [{ ease: 3, ivl: 3, lastIvl: 1 }, true],
  [{ ease: 3, ivl: 3, lastIvl: 10 }, false],
  [{ ease: 3, ivl: 3, lastIvl: 0 }, true],
  [{ ease: 2, ivl: -600, lastIvl: -60 }, true],
  [{ ease: 2, ivl: -60, lastIvl: -600 }, false],
  [{ ease: 2, ivl: -600, lastIvl: 0 }, false],
  [{ ease: 3, ivl: -600, lastIvl: 0 }, true],
  // Some logs have seconds or milliseconds: ten days, and two days.
  [{ ease: 3, ivl: 9, lastIvl: 864_000 }, false],
  [{ ease: 3, ivl: 2, lastIvl: 172_800_000 }, true],
])("detects whether %o was progress", (review, isForward) => {
  expect(isProgressive(review)).toBe(isForward);
});

it.each([
  [-59, "59s"],
  [-60, "1m"],
  [-3599, "60m"],
  [-3600, "1h"],
  [-5400, "2h"],
  [3, "3d"],
])("describes the interval %i as %s", (ivl, wait) => {
  expect(scheduledIntervalText(ivl).en).toBe(`Scheduled in ${wait}`);
});
