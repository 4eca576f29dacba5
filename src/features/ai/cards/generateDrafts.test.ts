import { expect, it } from "vitest";
import { appDatabaseProvider } from "../../../core/db/appDatabaseProvider";
import type { DeckId } from "../../../core/db/ids";
import { type AnkiNotetype, noteField } from "../../../core/db/notetypes/AnkiNotetype";
import { stockNotetypeForKind } from "../../../core/db/setup/buildStockNotetypes";
import { openTestCollection } from "../../../core/db/setup/openTestCollection";
import type { ApiClient } from "../../../core/net/ApiClient";
import { ApiException, networkErrorCodes } from "../../../core/net/ApiException";
import { logIn } from "../../../core/net/AuthNotifier";
import type { AuthRepository } from "../../../core/net/AuthRepository";
import { apiClientProvider, authRepositoryProvider } from "../../../core/net/apiClientProvider";
import { aiCodes, cancelAi, generateCards } from "../../../core/net/contract/ai";
import type { Endpoint } from "../../../core/net/contract/endpoint";
import { createContainer } from "../../../core/state/createContainer";
import { preferenceStoreProvider } from "../../../core/state/services";
import { memoryPreferenceStore } from "../../../platform/PreferenceStore";
import { documentProvider } from "../documents/documentProvider";
import { newDocument } from "../documents/LearnerDocument";
import { changeDrafts, draftBatchProvider } from "./draftBatch";
import { generateDrafts, generationProvider, resumeDrafts } from "./generateDrafts";

interface CardsRequest {
  readonly request_id: string;
  readonly is_again?: boolean;
  readonly custom_instruction?: string;
  readonly notetypes?: readonly object[];
}

const scene = { id: 1, scene_code: "qa", name: "", supported_kinds: ["basic"], default_count: 5 };

/**
 * A server that responds with these cards, a list for each request. `undefined`: the request does not arrive.
 * "never": there is no response. "late": none until the learner cancels, although the cards are made.
 * "lost": the cards are made, but the response is lost.
 */
async function openPhone(...answers: readonly (readonly string[] | undefined | "never" | "late" | "lost")[]) {
  const requests: CardsRequest[] = [];
  const cancelledIds: string[] = [];
  const call = async (endpoint: Endpoint, request: CardsRequest, { signal }: { signal?: AbortSignal }) => {
    if (endpoint === cancelAi) {
      cancelledIds.push(request.request_id);
      return answers[requests.length - 1] === "late" ? { is_paid: true } : undefined;
    }
    if (endpoint !== generateCards) throw new Error("not asked here");
    const hasStarted = requests.some(
      ({ request_id }, at) => request_id === request.request_id && answers[at],
    );
    if (request.is_again && !hasStarted) throw new ApiException(aiCodes.unknownRequest, "not there");
    const answer = answers[requests.length];
    requests.push(request);
    if (answer === "never" || answer === "late")
      await new Promise((_, reject) => signal!.addEventListener("abort", () => reject(new Error("aborted"))));
    if (!Array.isArray(answer)) throw new ApiException(networkErrorCodes.noConnection, "away");
    return { cards: answer.map((front) => ({ front, back: "b" })) };
  };
  const login = async ({ username }: { username: string }) => {
    const uid = ["", "anna", "ben"].indexOf(username);
    return { accessToken: `.${btoa(JSON.stringify({ uid }))}.`, username, isGuest: false };
  };
  const services = [
    authRepositoryProvider.provide({ login } as unknown as AuthRepository),
    apiClientProvider.provide({ call } as unknown as ApiClient),
    appDatabaseProvider.provide(await openTestCollection()),
    preferenceStoreProvider.provide(memoryPreferenceStore()),
  ];
  const container = createContainer(services);
  const restart = () => createContainer(services);
  const generate = (
    source: string,
    options: { isMore?: boolean; notetype?: AnkiNotetype; chunkIds?: number[]; deckId?: DeckId } = {},
  ) =>
    container.set(generateDrafts, {
      plan: { scene, notetype: options.notetype },
      source,
      count: 2,
      ...options,
    });
  const readFronts = () => container.get(draftBatchProvider).drafts.map(({ fields }) => fields[0]?.text);
  return { container, restart, generate, readFronts, requests, cancelledIds };
}

it("keeps earlier drafts, and tells the AI which topics not to repeat", async () => {
  const { generate, readFronts, requests } = await openPhone(["a"], ["b"], ["c"]);
  await generate("first");
  await generate("second");
  await generate("second", { isMore: true });
  expect(readFronts()).toEqual(["b", "a", "c"]);
  expect(requests[0]?.custom_instruction).toBeUndefined();
  expect(requests[2]?.custom_instruction).toContain("b; a");
});

it("keeps the picked deck for more cards, even if the first ones are saved before they arrive", async () => {
  const { container, generate } = await openPhone(["a"], ["b"]);
  await generate("text");
  container.set(draftBatchProvider, { ...container.get(draftBatchProvider), deckId: 5 as DeckId });
  const adding = generate("text", { isMore: true });
  container.set(changeDrafts, () => []);
  await adding;
  expect(container.get(draftBatchProvider)).toMatchObject({ drafts: [{}], deckId: 5 });
});

it("retries with the same id after a lost connection, so that cards are charged once", async () => {
  const { generate, readFronts, requests } = await openPhone(undefined, ["a"], ["a"]);
  await expect(generate("text")).rejects.toThrow("away");
  await generate("text");
  expect(readFronts()).toEqual(["a"]);
  expect(requests[1]?.request_id).toBe(requests[0]?.request_id);
  await generate("text");
  expect(requests[2]?.request_id).not.toBe(requests[0]?.request_id);
});

it("does not start a failed request again when the learner comes back", async () => {
  const { container, restart, generate, requests } = await openPhone(undefined, ["a"]);
  await expect(generate("text")).rejects.toThrow("away");
  await container.set(resumeDrafts);
  await restart().set(resumeDrafts);
  expect(requests).toHaveLength(1);
});

it("fetches the cards of all lost responses", async () => {
  const { container, generate, readFronts } = await openPhone("lost", "lost", ["a"], ["b"]);
  await expect(generate("first")).rejects.toThrow("away");
  await expect(generate("second")).rejects.toThrow("away");
  await container.set(resumeDrafts);
  expect(readFronts()).toEqual(["b", "a"]);
});

it("fetches cards that were being made when the app was closed", async () => {
  const { container, restart, generate, requests } = await openPhone("never", ["a"]);
  container.set(documentProvider, newDocument({ name: "book.pdf", owner: 0, id: 1 }));
  void generate("text", { chunkIds: [7], deckId: 5 as DeckId });
  await expect.poll(() => requests.length).toBe(1);
  const app = restart();
  await app.set(resumeDrafts);
  expect(app.get(draftBatchProvider)).toMatchObject({ drafts: [{}], deckId: 5 });
  expect(app.get(documentProvider)?.used).toEqual(new Set([7]));
  expect(requests[1]).toEqual({ ...requests[0], is_again: true });
  await app.set(resumeDrafts);
  expect(requests).toHaveLength(2);
});

it("marks the chunks of cards that arrive after their learner has signed out, and keeps the next one's document", async () => {
  const { container, generate } = await openPhone(["a"]);
  const signIn = (username: string) => container.set(logIn, { username, password: "" });
  const document = () => container.get(documentProvider);
  await signIn("anna");
  container.set(documentProvider, newDocument({ name: "anna.pdf", owner: 1, id: 1 }));
  const generating = generate("text", { chunkIds: [7] });
  await signIn("ben");
  container.set(documentProvider, newDocument({ name: "ben.pdf", owner: 2, id: 2, phase: "ready" }));
  await generating;
  expect(document()).toMatchObject({ name: "ben.pdf", phase: "ready", used: new Set() });
  await signIn("anna");
  expect(document()).toMatchObject({ name: "anna.pdf", used: new Set([7]) });
});

it("can be cancelled, also on the server, and started again", async () => {
  const { container, generate, requests, cancelledIds } = await openPhone("never", ["a"]);
  const running = generate("text");
  await expect.poll(() => requests.length).toBe(1);
  expect(await generate("text")).toBeUndefined();
  container.get(generationProvider)?.cancel();
  expect(await running).toBeUndefined();
  expect(cancelledIds).toEqual([requests[0]?.request_id]);
  expect(await generate("text")).toBe(1);
});

it("fetches cards that were already made, and charged, when the learner cancelled them", async () => {
  const { container, generate, readFronts, requests } = await openPhone("late", ["a"]);
  const running = generate("text");
  await expect.poll(() => requests.length).toBe(1);
  container.get(generationProvider)?.cancel();
  expect(await running).toBe(1);
  expect(readFronts()).toEqual(["a"]);
  expect(requests[1]).toEqual({ ...requests[0], is_again: true });
});

it("sends the fields of the learner's own note type", async () => {
  const { generate, requests } = await openPhone(["a"]);
  const flds = ["Word", "Meaning"].map((name, ord) => noteField({ name, ord }));
  await generate("text", { notetype: { ...stockNotetypeForKind(1), name: "Words", flds } });
  expect(requests[0]?.notetypes).toEqual([{ name: "Words", fields: ["Word", "Meaning"] }]);
});
