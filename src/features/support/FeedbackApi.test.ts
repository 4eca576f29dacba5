import * as v from "valibot";
import { expect, it, vi } from "vitest";
import type { ApiClient } from "../../core/net/ApiClient";
import { feedbackTicket } from "../../core/net/contract/support";
import type { DeviceInfoService } from "../../core/net/DeviceInfoService";
import { FeedbackApi, titleOf } from "./FeedbackApi";

it.each([
  ["a".repeat(20), "a".repeat(20)],
  ["a".repeat(21), `${"a".repeat(20)}...`],
  ["👩‍👩‍👧‍👦".repeat(21), `${"👩‍👩‍👧‍👦".repeat(20)}...`],
])("shortens the title %s", (content, title) => {
  expect(titleOf(content)).toBe(title);
});

it("shortens titles in browsers without `Intl.Segmenter`, too", () => {
  vi.stubGlobal("Intl", { ...Intl, Segmenter: undefined });
  expect(titleOf("👍".repeat(21))).toBe(`${"👍".repeat(20)}...`);
  vi.unstubAllGlobals();
});

it.each([
  { before: 0, after: 0, isSent: true },
  { before: 1, after: 1, isSent: true },
  { before: 0, after: 1, isSent: true },
  { before: 1, after: 0, isSent: false },
  { before: 1, after: 2, isSent: false },
])("stops a message if its author logs out during the upload: $before, $after", async (accounts) => {
  const tokenOf = (uid: number) => `head.${btoa(JSON.stringify({ uid, at: Math.random() }))}.sign`;
  const client = {
    accessToken: tokenOf(accounts.before),
    async call() {
      client.accessToken = tokenOf(accounts.after);
      return { url: "/uploads/1" };
    },
  };
  const api = new FeedbackApi(client as unknown as ApiClient, {} as DeviceInfoService);
  const uploading = api.uploadImages([new File([], "photo.jpg")]);
  if (accounts.isSent) expect(await uploading).toEqual(["/uploads/1"]);
  else await expect(uploading).rejects.toThrow("账号已退出登录");
});

const parse = (json: object) => v.parse(feedbackTicket, json);

it("parses tickets with missing and with unknown values", () => {
  expect(parse({ id: 1 })).toMatchObject({
    status: "pending",
    feedback_type: "other",
    messageCount: 1,
    messages: [],
  });
  expect(parse({ id: 1, messages: null }).messages).toEqual([]);
  expect(parse({ id: 1, messages: [{}, {}, {}] }).messageCount).toBe(3);
  const odd = parse({
    id: 2.7,
    status: "archived",
    feedback_type: "question",
    created_at: "tomorrow",
    title: null,
  });
  expect(odd).toMatchObject({ id: 2, status: "pending", feedback_type: "other", title: "" });
  expect(odd.created_at).toBeUndefined();
  expect(() => parse({ id: 1, messages: ["text"] })).toThrow();
});
