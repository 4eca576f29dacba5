import { afterEach, beforeEach, expect, it, vi } from "vitest";
import type { ApiClient } from "../../../core/net/ApiClient";
import { ApiException, networkErrorCodes } from "../../../core/net/ApiException";
import { logIn } from "../../../core/net/AuthNotifier";
import type { AuthRepository, Credentials } from "../../../core/net/AuthRepository";
import { apiClientProvider, authRepositoryProvider } from "../../../core/net/apiClientProvider";
import { fetchDocument, uploadDocument } from "../../../core/net/contract/documents";
import type { Endpoint } from "../../../core/net/contract/endpoint";
import { ServerResponse } from "../../../core/net/ServerResponse";
import { createContainer } from "../../../core/state/createContainer";
import { preferenceStoreProvider } from "../../../core/state/services";
import { memoryPreferenceStore } from "../../../platform/PreferenceStore";
import { changeDocument, documentProvider } from "./documentProvider";
import { nextPortion, tickedChunks, withTicks, withUsed } from "./LearnerDocument";
import { readDocument, sendDocument } from "./readDocument";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const createChunkEvent = (id: number, parts: object = {}) => ({
  chunk: { id, index: id, content: `text ${id}`, ...parts },
});
const done = { status: "parsed" };

/** A server that sends one of these streams per request. Then, it is offline until `isThere` is set. */
function startServer(...streams: readonly (readonly object[])[]) {
  const answers = [...streams];
  const state = { status: "parsing", chunks: [] as object[], isThere: false };
  let lastId = 0;
  const failOffline = async () => {
    throw new ApiException(networkErrorCodes.noConnection, "away");
  };
  const client = {
    open: async () => {
      const events = answers.shift();
      if (!events) return failOffline();
      const text = events.map((event) => `event: x\ndata: ${JSON.stringify(event)}\n\n`).join("");
      return ServerResponse.fetch({ url: "/", fetch: async () => new Response(text) });
    },
    call: async (endpoint: Endpoint, { page }: { page?: number }) => {
      if (endpoint === uploadDocument) {
        await new Promise((resolve) => setTimeout(resolve, 100));
        return { id: ++lastId };
      }
      if (!state.isThere) return failOffline();
      if (endpoint === fetchDocument) return { status: state.status };
      return { items: page === undefined ? [] : state.chunks.slice((page - 1) * 20, page * 20) };
    },
  } as unknown as ApiClient;
  const login = async ({ username }: Credentials) => ({
    accessToken: `.${btoa(JSON.stringify({ uid: username.length }))}.`,
    username,
    isGuest: false,
  });
  const services = [
    apiClientProvider.provide(client),
    authRepositoryProvider.provide({ login } as unknown as AuthRepository),
    preferenceStoreProvider.provide(memoryPreferenceStore()),
  ];
  const container = createContainer(services);
  const send = (name = "book.pdf") => container.set(sendDocument, new File(["x"], name));
  const document = () => container.get(documentProvider)!;
  const restart = () => createContainer(services);
  return { state, container, restart, send, document, ids: () => document().chunks.map(({ id }) => id) };
}

it("continues after a lost connection, and keeps the learner's ticks", async () => {
  const first = [createChunkEvent(1), createChunkEvent(2, { is_pruned: true }), createChunkEvent(3)];
  const { container, send, document, ids } = startServer(first, [...first, createChunkEvent(4), done]);
  const sending = send();
  await vi.advanceTimersByTimeAsync(500);
  expect([ids(), document().phase]).toEqual([[1, 2, 3], "reading"]);
  container.set(changeDocument, (now) => withTicks(now, now.chunks.slice(0, 2), false));
  container.set(changeDocument, (now) => withTicks(now, now.chunks.slice(1, 2), true));
  await vi.runAllTimersAsync();
  await sending;
  expect(document().phase).toBe("ready");
  expect(tickedChunks(document()).map(({ id }) => id)).toEqual([2, 3, 4]);
});

it("polls if event streams fail, and reports a server that does not respond", async () => {
  const { state, container, restart, send, document, ids } = startServer();
  const sending = send();
  await vi.runAllTimersAsync();
  await sending;
  expect(document().phase).toBe("silent");
  expect(restart().get(documentProvider)?.phase).toBe("closed");

  state.isThere = true;
  state.chunks = Array.from({ length: 47 }, (_, index) => createChunkEvent(index + 1).chunk);
  state.status = "parsed";
  await container.set(readDocument);
  expect([ids().length, document().phase]).toEqual([47, "ready"]);
});

it("ignores the chunks of a document that was replaced", async () => {
  const { send, document, ids } = startServer([createChunkEvent(1)], [createChunkEvent(9), done]);
  const first = send("first.pdf");
  await vi.advanceTimersByTimeAsync(500);
  const second = send("second.pdf");
  await vi.runAllTimersAsync();
  await Promise.all([first, second]);
  expect([document().name, ids(), document().phase]).toEqual(["second.pdf", [9], "ready"]);
});

it.each([
  ["upload", 50],
  ["reading", 500],
])("reads a document when its owner is back, after they were signed out during the %s", async (_what, ms) => {
  const { container, send, document } = startServer([createChunkEvent(1)]);
  const signIn = (username: string) => container.set(logIn, { username, password: "" });
  await signIn("anna");
  const sending = send();
  await vi.advanceTimersByTimeAsync(ms);
  await signIn("ben");
  await vi.runAllTimersAsync();
  await sending;
  expect(document()).toBeUndefined();
  await signIn("anna");
  expect(document().phase).toBe("closed");
});

it("keeps a document for each account on the phone, and never mixes them", async () => {
  const { container, restart, send, document, ids } = startServer(
    [createChunkEvent(1), done],
    [createChunkEvent(2)],
    [createChunkEvent(2), done],
  );
  const signIn = (username: string) => container.set(logIn, { username, password: "" });
  await signIn("anna");
  const first = send("anna.pdf");
  await vi.runAllTimersAsync();
  await first;
  await signIn("ben");
  expect(document()).toBeUndefined();
  const second = send("ben.pdf");
  await vi.advanceTimersByTimeAsync(500);
  await signIn("anna");
  await vi.runAllTimersAsync();
  await second;
  expect([document().name, document().phase, ids()]).toEqual(["anna.pdf", "closed", []]);
  for (const app of [container, restart()])
    for (const [username, name] of [
      ["ben", "ben.pdf"],
      ["anna", "anna.pdf"],
    ] as const) {
      await app.set(logIn, { username, password: "" });
      expect(app.get(documentProvider)?.name).toBe(name);
    }
});

it("returns the ticked chunks for one request, and then the next ones", async () => {
  const long = { content: "x".repeat(400) };
  const { send, document } = startServer([...[1, 2, 3, 4].map((id) => createChunkEvent(id, long)), done]);
  const sending = send();
  await vi.runAllTimersAsync();
  await sending;
  const portion = nextPortion(document(), 1000);
  expect(portion.map(({ id }) => id)).toEqual([1, 2]);
  expect(nextPortion(withUsed(document(), [1, 2]), 100).map(({ id }) => id)).toEqual([3]);
});
