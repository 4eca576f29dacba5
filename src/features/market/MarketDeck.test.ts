import { expect, it } from "vitest";
import { formatLearnerCount, parseMarketTags } from "./MarketDeck";

it.each([
  [
    ["a", " b "],
    ["a", "b"],
  ],
  ['["四六级", "英语"]', ["四六级", "英语"]],
  ["[not a list]", ["[not", "a", "list]"]],
  ["英语，日语", ["英语", "日语"]],
  ["road trip, food", ["road trip", "food"]],
  [null, []],
])("parses the tags %j", (sent, tags) => expect(parseMarketTags(sent)).toEqual(tags));

it.each([
  [999, "999", "999"],
  [1999, "1.9k", "1.9k"],
  [19_600, "1.9万", "19.6k"],
  [20_000, "2万", "20k"],
])("shows %i learners as %s, and as %s in English", (count, zh, en) =>
  expect(formatLearnerCount(count)).toEqual({ zh, en }),
);
