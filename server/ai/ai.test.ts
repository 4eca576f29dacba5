import { afterEach, describe, expect, it, vi } from "vitest";
import { login, register } from "../../src/core/net/contract/account";
import * as contract from "../../src/core/net/contract/ai";
import { aiCodes, maxAiRequestLength } from "../../src/core/net/contract/ai";
import { economyCodes, fetchEnergyProfile } from "../../src/core/net/contract/economy";
import { apiBase, apiCodes } from "../../src/core/net/contract/endpoint";
import { aiPrices } from "../../src/core/net/contract/prices";
import { fetchServerStatus } from "../../src/core/net/contract/status";
import { buildServer } from "../buildServer";
import { withTables } from "../database/openDatabase";
import { openTestServer, type TestDatabase, type TestServer, testDatabases } from "../openTestServer";
import { scriptedModel } from "../settings/aiSettings";
import type { Settings } from "../settings/settings";
import { testSigningSettings } from "../settings/signingSettings";
import { ai } from "./ai";
import type { AiTables } from "./tables";

const aiService = { url: scriptedModel, key: undefined, model: "test" };

async function startAi(settings: Partial<Settings> & { on?: TestDatabase } = {}) {
  const server = await openTestServer({ aiService, ...settings });
  return { server, anna: await signIn(server, "anna") };
}

async function signIn(server: TestServer, username: string) {
  const person = { username, password: "secret1" };
  const device = { device_id: "1", device_name: "1", os_type: "android" };
  await server.request(register, { ...person, re_password: "secret1", ...device });
  const { accessToken: as } = (await server.request(login, person)).data;
  /** Yields the events of an answer as they arrive, or the JSON response if there is no stream. */
  async function* listen(content: string, request_id: string, more = {}) {
    const response = await server.http.request(apiBase + contract.chatStream.path, {
      method: "POST",
      headers: { Authorization: `Bearer ${as}`, "Accept-Language": "en" },
      body: JSON.stringify({ messages: [{ role: "user", content }], request_id, ...more }),
    });
    if (!response.headers.get("content-type")?.startsWith("text/event-stream")) {
      yield await response.json();
      return;
    }
    let rest = "";
    for await (const piece of response.body!.pipeThrough(new TextDecoderStream())) {
      const events = (rest + piece).split("\n\n");
      rest = events.pop()!;
      for (const event of events) {
        if (event.startsWith("data: {")) yield JSON.parse(event.slice(6));
      }
    }
  }
  return {
    as,
    listen,
    /** The complete text. */
    async ask(content: string, request_id: string, more?: object) {
      let text = "";
      let code = 0;
      for await (const event of listen(content, request_id, more)) {
        text += event.content ?? "";
        code = event.code ?? code;
      }
      return { text, code };
    },
    gems: async () => Number((await server.request(fetchEnergyProfile, {}, { as })).data.total_gems),
    cancel: (request_id: string) =>
      server.http.request(apiBase + contract.cancelAi.path, {
        method: "POST",
        headers: { Authorization: `Bearer ${as}` },
        body: JSON.stringify({ request_id }),
      }),
  };
}

afterEach(() => vi.restoreAllMocks());

it("streams the answer, and charges a gem at the end", async () => {
  const { server, anna } = await startAi();
  expect((await server.request(fetchServerStatus)).data).toEqual({ has_ai: true });
  const events = [];
  for await (const event of anna.listen("Explain: leaves", "request-1")) events.push(event);
  expect(events[0]).toMatchObject({ request_id: "request-1" });
  expect(events.length).toBeGreaterThan(2);
  expect(events.map(({ content }) => content).join("")).toMatch(/^## leaves[\s\S]*\| Step \|[\s\S]*\$\$R/);
  expect(await anna.gems()).toBe(10 - aiPrices.answer);
});

it("continues without a listener, and charges a repeated request once", async () => {
  const { anna } = await startAi();
  for await (const event of anna.listen("Explain: leaves", "request-1")) if (event.content) break;
  const repeated = await Promise.all([1, 2].map(() => anna.ask("Explain: leaves", "request-1")));
  const again = await anna.ask("anything", "request-1");
  expect(again.text).toMatch(/^## leaves/);
  expect(repeated).toEqual([again, again]);
  expect(await anna.gems()).toBe(9);
});

it("keeps an answer for a week, and starts no new one for `is_again`", async () => {
  const { server, anna } = await startAi();
  for await (const event of anna.listen("Explain: leaves", "request-1")) if (event.content) break;
  await anna.ask("Explain: leaves", "request-1");
  server.clock.set("2026-03-17T08:45");
  await ai.tidy?.(server.context);
  const back = await signIn(server, "anna");
  expect((await back.ask("?", "request-1", { is_again: true })).text).toMatch(/^## leaves/);
  expect((await back.ask("Explain: leaves", "request-2", { is_again: true })).code).toBe(
    aiCodes.unknownRequest,
  );
  expect(await back.gems()).toBe(10);
  server.clock.set("2026-03-17T09:15");
  await ai.tidy?.(server.context);
  expect((await back.ask("?", "request-1", { is_again: true })).code).toBe(aiCodes.unknownRequest);
});

it("returns a stored answer, and refuses new requests, once the server has no model", async () => {
  const { server, anna } = await startAi();
  await anna.ask("Explain: leaves", "request-1");
  const settings = { ...server.context.settings, aiService: undefined };
  const { http } = buildServer({ ...server.context, settings }, testSigningSettings);
  const restarted = await signIn({ ...server, http }, "anna");
  expect((await restarted.ask("Explain: leaves", "request-1")).text).toMatch(/^## leaves/);
  expect((await restarted.ask("Why?", "request-2")).code).toBe(aiCodes.noModel);
  expect(await anna.gems()).toBe(9);
});

it("marks an answer that has reached the model's length limit", async () => {
  const { anna } = await startAi();
  const { text } = await anna.ask("Explain: leaves [cut off]", "request-1");
  expect(text).toMatch(/…\n(?:\$\$\n)?\n\*This answer was too long and was cut off here\.\*$/);
  expect((await anna.ask("?", "request-1")).text).toBe(text);
});

describe("refunds a request", () => {
  it.each([
    ["[error]", aiCodes.failed],
    ["[empty]", aiCodes.failed],
    ["[broken]", aiCodes.failed],
    ["[no energy]", aiCodes.noEnergy],
  ])("that fails with %s", async (fault, code) => {
    vi.spyOn(console, "error").mockReturnValue();
    const { anna } = await startAi();
    expect((await anna.ask(`Explain leaves ${fault}`, "request-1")).code).toBe(code);
    expect(await anna.gems()).toBe(10);
    expect((await anna.ask("Explain: leaves", "request-1")).text).toMatch(/^## leaves/);
    expect(await anna.gems()).toBe(9);
  });

  it("that the learner cancels", async () => {
    const { anna } = await startAi();
    const codes = [];
    for await (const { code, content } of anna.listen("[slow]", "request-1")) {
      if (content) await anna.cancel("request-1");
      if (code) codes.push(code);
    }
    expect(codes).toEqual([aiCodes.cancelled]);
    expect(await anna.gems()).toBe(10);
    // This one may still arrive.
    expect((await (await anna.cancel("request-2")).json()).data ?? undefined).toBeUndefined();
  });

  it("unless the learner has read a good part, whichever process cancels it", async () => {
    const { server, anna } = await startAi();
    const { http } = buildServer(server.context, testSigningSettings);
    const other = await signIn({ ...server, http }, "anna");
    const isPaid = async (phone: typeof anna, request: string) =>
      (await (await phone.cancel(request)).json()).data.is_paid;
    let read = "";
    for await (const { content = "" } of anna.listen("Explain leaves [long]", "request-1")) {
      read += content;
      if (read.length > 300) break;
    }
    expect(await isPaid(anna, "request-1")).toBe(true);
    for await (const { content } of anna.listen("[slow]", "request-2")) if (content) break;
    // The other process stores this with its heartbeat.
    await withTables<AiTables>(server.context.database).updateTable("ai_runs").set({ heard: 300 }).execute();
    expect(await isPaid(other, "request-2")).toBe(true);
    expect(await anna.gems()).toBe(8);
  });

  it("whose process has crashed", async () => {
    const { server, anna } = await startAi();
    for await (const event of anna.listen("[slow]", "request-1")) if (event.request_id) break;
    expect(await anna.gems()).toBe(9);
    server.clock.set("2026-03-10T09:01");
    expect((await anna.ask("Explain: leaves", "request-2")).text).toMatch(/^## leaves/);
    expect(await anna.gems()).toBe(9);
  });

  it("whose process seems to have crashed, if the phone then looks for the answer", async () => {
    const { server, anna } = await startAi();
    for await (const event of anna.listen("[slow]", "request-1")) if (event.request_id) break;
    server.clock.set("2026-03-10T09:01");
    const { code } = await anna.ask("[slow]", "request-1", { is_again: true });
    expect(code).toBe(aiCodes.unknownRequest);
    expect(await anna.gems()).toBe(10);
  });
});

it.each(testDatabases)("serves one account from several processes, on the %s database", async (on) => {
  const { server, anna } = await startAi({ on });
  const { http } = buildServer(server.context, testSigningSettings);
  const other = await signIn({ ...server, http }, "anna");
  for await (const event of anna.listen("Explain: leaves", "request-1")) if (event.content) break;
  expect((await other.ask("Explain: leaves", "request-1")).text).toMatch(/^## leaves[\s\S]*every day/);
  for await (const event of anna.listen("[slow]", "request-2")) if (event.content) break;
  expect((await other.ask("Why?", "request-3")).code).toBe(aiCodes.busy);
  await other.cancel("request-2");
  expect((await other.ask("Why?", "request-3")).code).toBe(0);
  expect(await anna.gems()).toBe(8);
});

it("refunds gems when the server is stopped", async () => {
  const { server, anna } = await startAi();
  const codes = [];
  for await (const { code, content } of anna.listen("[slow]", "request-1")) {
    if (content) await server.stop();
    if (code) codes.push(code);
  }
  expect(codes).toEqual([aiCodes.failed]);
  expect(await anna.gems()).toBe(10);
});

describe("refuses before it asks the model", () => {
  it("learners with too few gems", async () => {
    const { anna } = await startAi();
    const codes = [];
    for (let count = 1; count <= 11; count += 1)
      codes.push((await anna.ask("Why?", `request-${count}`)).code);
    expect(codes.slice(9)).toEqual([0, economyCodes.tooFewGems]);
    expect(await anna.gems()).toBe(0);
  });

  it("a second request of one account, but not of another one", async () => {
    const { server, anna } = await startAi();
    const ben = await signIn(server, "ben");
    for await (const event of anna.listen("[slow]", "request-1")) if (event.content) break;
    expect((await anna.ask("Why?", "request-2")).code).toBe(aiCodes.busy);
    expect((await ben.ask("Why?", "request-1")).code).toBe(0);
    await anna.cancel("request-1");
    expect((await anna.ask("Why?", "request-2")).code).toBe(0);
  });

  it("long texts, guests, and all learners once the daily limit is reached", async () => {
    const { server, anna } = await startAi({ aiRequestsADay: 1 });
    expect((await anna.ask("x".repeat(maxAiRequestLength + 1), "request-1")).code).toBe(apiCodes.tooLarge);
    const cardRequest = {
      scene_code: "qa",
      source_content: "Leaves",
      card_count: 1,
      request_id: "request-1",
    };
    const longRequest = { ...cardRequest, custom_instruction: "x".repeat(9000) };
    expect((await server.request(contract.generateCards, longRequest, anna)).code).toBe(apiCodes.tooLarge);
    const guest = await server.request(contract.chatStream, {
      messages: [{ role: "user", content: "?" }],
      request_id: "request-1",
    });
    expect(guest.code).toBe(apiCodes.loginExpired);
    expect((await anna.ask("Why?", "request-1")).code).toBe(0);
    const ben = await signIn(server, "ben");
    expect((await ben.ask("Why?", "request-1")).code).toBe(aiCodes.noEnergy);
    expect(await ben.gems()).toBe(10);
  });

  it("accounts that would use more of the daily limit than they leave to others", async () => {
    const { server, anna } = await startAi({ aiRequestsADay: 4 });
    const ben = await signIn(server, "ben");
    const codes = [];
    for (const [count, person] of [anna, anna, anna, ben, ben].entries())
      codes.push((await person.ask("Why?", `request-${count}`)).code);
    expect(codes).toEqual([0, 0, aiCodes.noEnergy, 0, aiCodes.noEnergy]);
  });

  it("more than sixty early cancellations a day, which do not count for the daily limit", async () => {
    const { server, anna } = await startAi({ aiRequestsADay: 2, accessTokenSeconds: 3 * 3600 });
    const ben = await signIn(server, "ben");
    const cancelled = async (request: string) => {
      for await (const { code, request_id } of anna.listen("[slow]", request)) {
        if (code) return code;
        if (request_id) await anna.cancel(request);
      }
    };
    const codes = [];
    for (let count = 1; count <= 61; count += 1) {
      if (count === 40) server.clock.set("2026-03-10T11:00");
      codes.push(await cancelled(`request-${count}`));
    }
    expect(codes.slice(58)).toEqual([aiCodes.cancelled, aiCodes.cancelled, apiCodes.tooMany]);
    expect((await ben.ask("Why?", "request-1")).code).toBe(0);
  });

  it("more than sixty requests in an hour", async () => {
    vi.spyOn(console, "error").mockReturnValue();
    const { anna } = await startAi();
    const codes = new Set<number>();
    for (let count = 1; count <= 60; count += 1) codes.add((await anna.ask("[error]", "request-1")).code);
    expect([...codes]).toEqual([aiCodes.failed]);
    expect((await anna.ask("Why?", "request-1")).code).toBe(apiCodes.tooMany);
  });

  it("all learners if there is no model", async () => {
    const { server, anna } = await startAi({ aiService: undefined });
    expect((await server.request(fetchServerStatus)).data).toEqual({ has_ai: false });
    expect((await anna.ask("Why?", "request-1")).code).toBe(aiCodes.noModel);
  });
});

describe("makes", () => {
  const source_content =
    "Leaves are green because of chlorophyll. Roots take up water. 叶子是绿色的。Stems carry water upwards.";
  const word = { name: "My words", fields: ["Word", "Meaning"] };

  it("cards of every kind, including the learner's own note types", async () => {
    const { server, anna } = await startAi();
    const { list } = (await server.request(contract.listScenarios, { target_type: "card_generation" })).data;
    expect(list![0]).toMatchObject({ id: 1, name: "Mixed" });
    const request = { request_id: "request-1", scene_code: "mixed", source_content, card_count: 4 };
    const { data } = await server.request(contract.generateCards, { ...request, notetypes: [word] }, anna);
    expect(data.cards).toEqual([
      expect.objectContaining({ kind: "basic", back: "Leaves are green because of chlorophyll." }),
      expect.objectContaining({ kind: "cloze", text: "{{c1::Roots}} take up water." }),
      expect.objectContaining({ kind: "choice", answer: "A", options: expect.arrayContaining(["A. 叶子"]) }),
      expect.objectContaining({
        type: "custom",
        notetype_name: "My words",
        fields: { Word: "upwards", Meaning: "Stems carry water upwards." },
      }),
    ]);
    expect(await anna.gems()).toBe(10 - aiPrices.cards);
  });

  it("the complete cards of an answer that was cut off, and returns them again later", async () => {
    const { server, anna } = await startAi();
    const request = { scene_code: "choice", source_content: `${source_content}[cut off]`, card_count: 4 };
    const { data } = await server.request(
      contract.generateCards,
      { ...request, request_id: "request-1" },
      anna,
    );
    expect(data.cards).toHaveLength(2);
    const fetch = (request_id: string) =>
      server.request(contract.generateCards, { ...request, request_id, is_again: true }, anna);
    expect((await fetch("request-1")).data).toEqual(data);
    expect((await fetch("request-2")).code).toBe(aiCodes.unknownRequest);
  });

  it("prompts for a note type, for free and while another answer is written", async () => {
    const { server, anna } = await startAi();
    for await (const event of anna.listen("[slow]", "request-1")) if (event.content) break;
    const request = { request_id: "request-2", notetype_name: "My words", fields: [{ name: "Word" }] };
    const { data } = await server.request(contract.suggestPrompts, { ...request, language: "en-US" }, anna);
    expect(data.suggestions).toHaveLength(3);
    expect(data.suggestions![0]!.prompt_template).toContain("{{Word}}");
    await anna.cancel("request-1");
    expect(await anna.gems()).toBe(10);
  });

  it("a design for a template, and charges nothing for an unusable one", async () => {
    vi.spyOn(console, "error").mockReturnValue();
    const { server, anna } = await startAi();
    const template = { notetype_name: "Cloze", field_names: ["Text"], current_qfmt: "{{cloze:Text}}" };
    const look = await server.request(
      contract.beautifyTemplate,
      { ...template, current_afmt: "{{cloze:Text}}", request_id: "request-1" },
      anna,
    );
    expect(look.data).toMatchObject({ qfmt: expect.stringContaining("{{cloze:Text}}") });
    const broken = { ...template, current_qfmt: "{{#Text}}{{cloze:Text}}", request_id: "request-2" };
    expect((await server.request(contract.beautifyTemplate, broken, anna)).code).toBe(aiCodes.failed);
    expect(await anna.gems()).toBe(10 - aiPrices.look);
  });
});
