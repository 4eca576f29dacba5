import { afterEach, expect, it, vi } from "vitest";
import type { ApiClient } from "../../core/net/ApiClient";
import { ApiException } from "../../core/net/ApiException";
import { apiClientProvider } from "../../core/net/apiClientProvider";
import { aiCodes } from "../../core/net/contract/ai";
import { ServerResponse } from "../../core/net/ServerResponse";
import { createContainer } from "../../core/state/createContainer";
import { preferenceStoreProvider } from "../../core/state/services";
import { memoryPreferenceStore } from "../../platform/PreferenceStore";
import { type AiQuestion, askAi } from "./askAi";

afterEach(() => vi.useRealTimers());

/**
 * Runs `askAi` against a server that sends one of these streams per request. `null` breaks the connection.
 * Cancelled answers are charged, as if a good part had been read.
 */
function openPhone(...streams: readonly (readonly (string | null)[])[]) {
  const requests: { request_id: string }[] = [];
  const client = {
    call: async () => ({ is_paid: true }),
    async open({ body }: { body: { request_id: string } }) {
      const pieces = streams[requests.length] ?? [];
      requests.push(body);
      const rest = [...pieces];
      const source = new ReadableStream<Uint8Array>({
        pull(controller) {
          const piece = rest.shift();
          if (piece === undefined) controller.close();
          else if (piece === null) controller.error(new TypeError("network error"));
          else controller.enqueue(new TextEncoder().encode(piece));
        },
      });
      return ServerResponse.fetch({ url: "/", fetch: async () => new Response(source) });
    },
  } as unknown as ApiClient;
  const container = createContainer([
    apiClientProvider.provide(client),
    preferenceStoreProvider.provide(memoryPreferenceStore()),
  ]);
  const ask = (content = "Why?", more: Partial<AiQuestion> = {}) =>
    container.set(askAi, { messages: [{ role: "user", content }], ...more });
  return { requests, ask };
}

const formatEvent = (event: object) => `data:${JSON.stringify(event)}\n\n`;
const doneEvent = "data: [DONE]\n\n";

it.each([
  [
    "an answer in parts, with keep-alives between them",
    [": ping\n\n", formatEvent({ content: "光" }), "event: x\n\n", formatEvent({ content: "合" }), doneEvent],
    "光合",
  ],
  [
    "a stream with invalid and empty events",
    [
      "data: not json\n\n",
      formatEvent({ content: null }),
      formatEvent({ session_id: "s" }),
      formatEvent({ content: "a" }),
      doneEvent,
    ],
    "a",
  ],
])("parses %s", async (_what, stream, answer) => {
  expect(await openPhone(stream).ask()).toBe(answer);
});

it.each([
  [
    "refuses halfway",
    [formatEvent({ content: "half" }), formatEvent({ error: "能量不足", code: 51 }), doneEvent],
    aiCodes.noEnergy,
  ],
  ["sends an error without a message", [formatEvent({ error: null })], aiCodes.failed],
  ["sends no text", [formatEvent({ usage: {} }), doneEvent], aiCodes.failed],
])("fails, and uses a new id for the next request, when the server %s", async (_what, stream, code) => {
  const { ask, requests } = openPhone(stream, stream);
  await expect(ask()).rejects.toMatchObject({ code });
  await ask().catch(() => {});
  expect(requests[0]?.request_id).not.toBe(requests[1]?.request_id);
});

it("retries with the same id after a lost connection, and uses a new one for the next question", async () => {
  vi.useFakeTimers();
  const whole = [formatEvent({ content: "a long " }), formatEvent({ content: "answer" }), doneEvent];
  const { ask, requests } = openPhone([formatEvent({ content: "a long " }), null], whole, whole);
  const answer = ask();
  await vi.waitFor(() => expect(requests).toHaveLength(2), { timeout: 5000 });
  expect(await answer).toBe("a long answer");
  await ask();
  expect(requests[1]?.request_id).toBe(requests[0]?.request_id);
  expect(requests[2]?.request_id).not.toBe(requests[0]?.request_id);
});

it("keeps the charged part of a cancelled answer, and hides the model's reasoning", async () => {
  const stopping = new AbortController();
  const shownTexts: string[] = [];
  const keep = vi.fn();
  const onText = (text: string) => {
    shownTexts.push(text);
    if (text.startsWith("It is")) stopping.abort();
  };
  const { ask } = openPhone([
    formatEvent({ content: "Hm. </think>" }),
    formatEvent({ content: "It is light that" }),
    null,
  ]);
  expect(await ask("Why?", { signal: stopping.signal, onText, keep })).toBe("It is light that…");
  expect(keep).toHaveBeenCalledWith("It is light that…");
  expect(shownTexts.join()).not.toContain("Hm");
});

it.each([
  ["a network failure", [null]],
  ["a proxy has sent something else", ["<html>"]],
])("reuses the id when the learner retries after %s", async (_what, stream) => {
  const { ask, requests } = openPhone(stream, [formatEvent({ content: "there" }), doneEvent]);
  await expect(ask()).rejects.toBeInstanceOf(ApiException);
  expect(await ask()).toBe("there");
  expect(requests[1]?.request_id).toBe(requests[0]?.request_id);
});
