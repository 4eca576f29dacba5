import { expect, it } from "vitest";
import { readAloudSide } from "./readAloudSide";

const moment = { frontText: "maison", backText: " ", spokenText: "", readingBack: false, inPause: false };

it.each([
  ["the front that is read", {}, false, "正面 · 正在朗读", "maison"],
  ["the words that are being spoken", { spokenText: " la maison " }, false, "正面 · 正在朗读", "la maison"],
  ["a front without words", { frontText: "" }, false, "正面 · 正在朗读", "正在朗读卡片正面"],
  ["an empty back", { spokenText: "maison" }, true, "背面 · 解答", "（暂无背面内容）"],
  ["the pause for thinking", { readingBack: true, inPause: true }, true, "思考间隔中...", "（暂无背面内容）"],
  ["the other side during the pause", { readingBack: true, inPause: true }, false, "正面 · 题目", "maison"],
])("shows %s", (_, change, isBack, label, text) => {
  const side = readAloudSide({ ...moment, ...change }, isBack);
  expect([side.label.zh, typeof side.text === "string" ? side.text : side.text.zh]).toEqual([label, text]);
});
