import { expect, it, vi } from "vitest";
import { provideDatabase } from "../../../core/db/appDatabaseProvider";
import { deleteItems } from "../../../core/db/batchOperations";
import type { NoteId } from "../../../core/db/ids";
import { buildStockNotetypes } from "../../../core/db/setup/buildStockNotetypes";
import { openTestCollection } from "../../../core/db/setup/openTestCollection";
import type { ApiClient } from "../../../core/net/ApiClient";
import { ApiException, networkErrorCodes } from "../../../core/net/ApiException";
import { restoreLogin } from "../../../core/net/AuthNotifier";
import type { AuthRepository } from "../../../core/net/AuthRepository";
import { apiClientProvider, authRepositoryProvider } from "../../../core/net/apiClientProvider";
import { aiCodes, maxAiRequestLength } from "../../../core/net/contract/ai";
import { economyCodes } from "../../../core/net/contract/economy";
import { hasAiProvider } from "../../../core/net/hasAiProvider";
import { ServerResponse } from "../../../core/net/ServerResponse";
import { createContainer } from "../../../core/state/createContainer";
import { systemLocaleProvider } from "../../../core/state/effectiveLocaleProvider";
import { preferenceStoreProvider } from "../../../core/state/services";
import { navigatorProvider } from "../../../core/ui/navigator/navigatorProvider";
import { memoryPreferenceStore } from "../../../platform/PreferenceStore";
import { syncFromServer } from "../../economy/syncFromServer";
import { addTestCards } from "../../schedule/addTestCards";
import type { AiNote } from "../AiNote";
import { starterPrompts } from "../prompts/suggestedPrompts";
import { AiChatRepository } from "./AiChatRepository";
import { aiFailuresProvider, aiRunProvider } from "./aiRuns";
import {
  canRunAutomaticallyProvider,
  chatPlaceOf,
  fetchUnanswered,
  runAutomatically,
  runPrompt,
  sendFollowUp,
} from "./askAboutNote";
import { NoteAiExpansionRepository } from "./NoteAiExpansionRepository";

const notetype = buildStockNotetypes("en")[0]!;
const [prompt] = starterPrompts(notetype, "en");

/** `begins` is the start of an answer that the learner stops. */
type Answer = string | ApiException | { begins: string };

/** Streams an answer as server-sent events. */
const streamOf = (answer: Exclude<Answer, ApiException>, signal: AbortSignal) =>
  new ReadableStream({
    start(stream) {
      const isWhole = typeof answer === "string";
      const event = `data:${JSON.stringify({ content: isWhole ? answer : answer.begins })}\n\n`;
      stream.enqueue(new TextEncoder().encode(isWhole ? `${event}data: [DONE]\n\n` : event));
      if (isWhole) stream.close();
      else signal.addEventListener("abort", () => stream.error(signal.reason));
    },
  });

/** A phone with two notes. The test answers its requests to the AI. */
async function openPhone() {
  const database = await openTestCollection();
  await addTestCards(database, [{}, {}]);
  const answers: ((answer: Answer) => void)[] = [];
  const requests: { messages: { role: string; content: string }[] }[] = [];
  const client = {
    tokensLoaded: Promise.resolve(),
    call: async () => ({ has_ai: true, is_paid: true, level_configs: [] }),
    open: ({ body, signal }: { body: (typeof requests)[number]; signal: AbortSignal }) => {
      requests.push(body);
      return new Promise((resolve, reject) =>
        answers.push((answer) => {
          if (answer instanceof ApiException) return reject(answer);
          const response = new Response(streamOf(answer, signal));
          return resolve(ServerResponse.fetch({ url: "/", fetch: async () => response }));
        }),
      );
    },
  } as unknown as ApiClient;
  const app = createContainer([
    provideDatabase(database),
    apiClientProvider.provide(client),
    preferenceStoreProvider.provide(memoryPreferenceStore()),
    systemLocaleProvider.provide(new Intl.Locale("en")),
    authRepositoryProvider.provide({
      loadStoredTokens: async () => ({ accessToken: "token" }),
    } as unknown as AuthRepository),
  ]);
  await app.set(restoreLogin);
  const about = (id: number) => {
    const note: AiNote = { id: id as NoteId, notetype, texts: new Map([["Front", `word ${id}`]]) };
    return { note, prompt: prompt! };
  };
  const answerNext = async (answer: Answer) => {
    await vi.waitUntil(() => answers.length > 0);
    answers.shift()!(answer);
  };
  const run = async (id: number, answer: string | ApiException) => {
    const running = app.set(runAutomatically, about(id));
    await answerNext(answer);
    await running;
  };
  const readAnswers = async (id: number) => {
    const expansions = await NoteAiExpansionRepository.getExpansionsForNote(database, id as NoteId);
    return [...expansions.values()].map(({ content }) => content);
  };
  const readChat = async (id: number) =>
    (await AiChatRepository.getMessages(database, chatPlaceOf(about(id)))).map(({ content }) => content);
  return { app, database, about, requests, answerNext, run, readAnswers, readChat };
}

it.each([
  ["a refusal", new ApiException(aiCodes.noEnergy, "能量不足")],
  ["an empty answer", " "],
])("keeps the saved answer and its chat after %s", async (_what, failure) => {
  const { app, database, about, run, readAnswers, readChat } = await openPhone();
  await run(1, "first");
  const place = chatPlaceOf(about(1));
  await database.runInDatabaseTransaction((transaction) =>
    AiChatRepository.addMessage(transaction, { ...place, role: "user", content: "and then?", now: 0 }),
  );
  await run(1, failure);
  expect(await readAnswers(1)).toEqual(["first"]);
  expect(await readChat(1)).toEqual(["and then?"]);
  expect(app.get(aiFailuresProvider)(place, "answer")).toBeDefined();
  await run(1, "second");
  expect(await readAnswers(1)).toEqual(["second"]);
  expect(await readChat(1)).toEqual([]);
  expect(app.get(aiFailuresProvider)(place, "answer")).toBeUndefined();
});

it("keeps a saved answer when a new one is stopped, and adds the stopped one to the chat", async () => {
  const { app, about, answerNext, run, readAnswers, readChat } = await openPhone();
  await run(1, "first");
  const running = app.set(runAutomatically, about(1));
  await answerNext({ begins: "second, but" });
  await vi.waitUntil(() => app.get(aiRunProvider)?.text);
  app.get(aiRunProvider)!.stop();
  await running;
  expect([await readAnswers(1), await readChat(1)]).toEqual([["first"], ["second, but…"]]);
});

it("retries a refused prompt once the learner has enough gems", async () => {
  const { app, about, answerNext, readAnswers } = await openPhone();
  await app.set(runPrompt, about(1));
  await answerNext(new ApiException(economyCodes.tooFewGems, "宝石不足"));
  const navigator = app.get(navigatorProvider);
  await vi.waitUntil(() => navigator.getLayers().length > 0);
  navigator.back(true);
  await answerNext("the answer");
  await vi.waitUntil(async () => (await readAnswers(1))[0] === "the answer");
});

it("runs one prompt at a time, and stores the answer with the note it was started for", async () => {
  const { app, about, requests, answerNext, readAnswers } = await openPhone();
  const running = app.set(runAutomatically, about(1));
  await vi.waitUntil(() => requests.length === 1);
  await app.set(runAutomatically, about(2));
  expect(app.get(aiRunProvider)?.noteId).toBe(1);
  await answerNext("about word 1");
  await running;
  expect([await readAnswers(1), await readAnswers(2), requests.length]).toEqual([["about word 1"], [], 1]);
});

it("deletes the answers about a deleted note, and drops one that arrives later", async () => {
  const { app, database, about, requests, answerNext, run, readAnswers, readChat } = await openPhone();
  await run(1, "first");
  const place = chatPlaceOf(about(1));
  await database.runInDatabaseTransaction((transaction) =>
    AiChatRepository.addMessage(transaction, { ...place, role: "user", content: "and then?", now: 0 }),
  );
  const running = app.set(runAutomatically, about(1));
  await vi.waitUntil(() => requests.length === 2);
  await database.runInDatabaseTransaction((transaction) =>
    deleteItems(transaction, { notes: [1 as NoteId] }),
  );
  await answerNext("too late");
  await running;
  expect([await readAnswers(1), await readChat(1)]).toEqual([[], []]);
});

it("sends the edited note and the last messages of a long chat with a follow-up question", async () => {
  const { app, database, about, requests, answerNext, run, readChat } = await openPhone();
  await run(1, "the answer");
  const place = chatPlaceOf(about(1));
  await database.runInDatabaseTransaction(async (transaction) => {
    for (let number = 1; number <= 30; number += 1)
      await AiChatRepository.addMessage(transaction, {
        ...place,
        role: "user",
        content: `${number}`,
        now: 0,
      });
  });
  const edited = { ...about(1), note: { ...about(1).note, texts: new Map([["Front", "a new word"]]) } };
  await app.set(sendFollowUp, { ...edited, text: "why?" });
  await answerNext("because");
  await vi.waitUntil(() => !app.get(aiRunProvider));
  const [system, background, ...messages] = requests[1]!.messages.map(({ content }) => content);
  expect(system).not.toMatch(/word|answer/);
  expect(background).toContain("a new word");
  expect(background).toContain("the answer");
  expect([messages.length, messages[0], messages.at(-1)]).toEqual([20, "12", "why?"]);
  expect((await readChat(1)).slice(-2)).toEqual(["why?", "because"]);
});

it("fetches a lost reply when the note is opened again, without starting a new one", async () => {
  const { app, about, requests, answerNext, run, readChat } = await openPhone();
  await run(1, "the answer");
  await app.set(sendFollowUp, { ...about(1), text: "why?" });
  await answerNext(new ApiException(networkErrorCodes.noConnection, "…"));
  await vi.waitUntil(() => !app.get(aiRunProvider));
  expect(await app.set(fetchUnanswered, 2 as NoteId)).toBe(false);
  const failing = app.set(fetchUnanswered, 1 as NoteId);
  await answerNext(new ApiException(networkErrorCodes.noConnection, "…"));
  await failing;
  const hasFailure = () => app.get(aiFailuresProvider)(chatPlaceOf(about(1)), "reply") !== undefined;
  expect(hasFailure()).toBe(true);
  const fetching = app.set(fetchUnanswered, 1 as NoteId);
  await answerNext("because");
  await fetching;
  expect(hasFailure()).toBe(false);
  const [, lost, , again] = requests;
  expect(again).toEqual({ ...lost, is_again: true });
  expect(await readChat(1)).toEqual(["why?", "because"]);
  expect(await app.set(fetchUnanswered, 1 as NoteId)).toBe(false);
});

it("fetches a lost reply before the next question, so that it is not paid for in vain", async () => {
  const { app, about, requests, answerNext, run, readChat } = await openPhone();
  await run(1, "the answer");
  await app.set(sendFollowUp, { ...about(1), text: "why?" });
  await answerNext(new ApiException(networkErrorCodes.noConnection, "…"));
  await vi.waitUntil(() => !app.get(aiRunProvider));
  const asking = app.set(sendFollowUp, { ...about(1), text: "and then?" });
  await answerNext("because");
  await asking;
  await answerNext("more");
  await vi.waitUntil(() => !app.get(aiRunProvider));
  expect(requests[2]).toEqual({ ...requests[1], is_again: true });
  expect(await readChat(1)).toEqual(["why?", "because", "and then?", "more"]);
});

it("fetches a lost new answer before the next question, whose reply it would delete later", async () => {
  const { app, about, requests, answerNext, run, readAnswers, readChat } = await openPhone();
  await run(1, "first");
  await run(1, new ApiException(networkErrorCodes.noConnection, "…"));
  const asking = app.set(sendFollowUp, { ...about(1), text: "why?" });
  await answerNext("second");
  await asking;
  await answerNext("because");
  await vi.waitUntil(() => !app.get(aiRunProvider));
  expect(requests[2]).toEqual({ ...requests[1], is_again: true });
  expect(await app.set(fetchUnanswered, 1 as NoteId)).toBe(false);
  expect([await readAnswers(1), await readChat(1)]).toEqual([["second"], ["why?", "because"]]);
});

it("drops a lost reply once a new answer has replaced the chat with its question", async () => {
  const { app, about, answerNext, run, readAnswers, readChat } = await openPhone();
  await run(1, "first");
  await app.set(sendFollowUp, { ...about(1), text: "why?" });
  await answerNext(new ApiException(networkErrorCodes.noConnection, "…"));
  await vi.waitUntil(() => !app.get(aiRunProvider));
  await run(1, "second");
  expect(await app.set(fetchUnanswered, 1 as NoteId)).toBe(false);
  expect([await readAnswers(1), await readChat(1)]).toEqual([["second"], []]);
});

it("keeps a chat that began before the first answer, and still fetches its lost reply", async () => {
  const { app, about, answerNext, run, readAnswers, readChat } = await openPhone();
  await app.set(sendFollowUp, { ...about(1), text: "why?" });
  await answerNext(new ApiException(networkErrorCodes.noConnection, "…"));
  await vi.waitUntil(() => !app.get(aiRunProvider));
  await run(1, "first");
  const fetching = app.set(fetchUnanswered, 1 as NoteId);
  await answerNext("because");
  await fetching;
  expect([await readAnswers(1), await readChat(1)]).toEqual([["first"], ["why?", "because"]]);
});

it("does not send the next question if the learner stops while a lost reply arrives", async () => {
  const { app, about, requests, answerNext, run, readChat } = await openPhone();
  await run(1, "the answer");
  await app.set(sendFollowUp, { ...about(1), text: "why?" });
  await answerNext(new ApiException(networkErrorCodes.noConnection, "…"));
  await vi.waitUntil(() => !app.get(aiRunProvider));
  const asking = app.set(sendFollowUp, { ...about(1), text: "and then?" });
  await answerNext({ begins: "because" });
  await vi.waitUntil(() => app.get(aiRunProvider)?.text);
  app.get(aiRunProvider)!.stop();
  expect(await asking).toBe(false);
  expect(requests).toHaveLength(3);
  expect(await readChat(1)).toEqual(["why?", "because…"]);
});

it("still runs prompts automatically on the next cards if a lost answer arrives first", async () => {
  const { app, about, answerNext, run, readAnswers } = await openPhone();
  await run(1, new ApiException(networkErrorCodes.noConnection, "…"));
  expect(app.get(canRunAutomaticallyProvider)).toBe(false);
  await app.set(runPrompt, about(2));
  await answerNext("because");
  await vi.waitUntil(() => app.get(canRunAutomaticallyProvider));
  // The first card returns, and starts both.
  const fetching = app.set(fetchUnanswered, 1 as NoteId);
  await app.set(runAutomatically, about(1));
  await answerNext("late");
  await fetching;
  expect(await readAnswers(1)).toEqual(["late"]);
  expect(app.get(canRunAutomaticallyProvider)).toBe(true);
});

it("runs prompts automatically again once the server's figures bring new gems", async () => {
  const { app, run } = await openPhone();
  app.set(hasAiProvider);
  await vi.waitUntil(() => app.get(canRunAutomaticallyProvider));
  await run(1, new ApiException(economyCodes.tooFewGems, "宝石不足"));
  expect(app.get(canRunAutomaticallyProvider)).toBe(false);
  await app.set(syncFromServer);
  expect(app.get(canRunAutomaticallyProvider)).toBe(true);
});

it("shortens long answers in a chat, so that follow-up questions fit the server's limit", async () => {
  const { app, about, requests, answerNext, run } = await openPhone();
  await run(1, `first ${"x".repeat(30_000)}`);
  for (const question of ["why?", "and then?", "really?", "so what?"]) {
    await app.set(sendFollowUp, { ...about(1), text: question });
    await answerNext(`to ${question} ${"x".repeat(30_000)}`);
    await vi.waitUntil(() => !app.get(aiRunProvider));
  }
  const last = requests.at(-1)!.messages.map(({ content }) => content);
  expect(last.join("").length).toBeLessThanOrEqual(maxAiRequestLength);
  expect(last[1]).toContain("first x");
  expect(last.slice(-2)).toEqual([expect.stringContaining("to really? x"), "so what?"]);
});
