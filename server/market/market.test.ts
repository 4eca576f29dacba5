import { randomBytes } from "node:crypto";
import { mkdtemp, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { sql } from "kysely";
import { expect, it } from "vitest";
import { login, register } from "../../src/core/net/contract/account";
import { apiCodes } from "../../src/core/net/contract/endpoint";
import * as contract from "../../src/core/net/contract/market";
import { listNotifications } from "../../src/core/net/contract/notifications";
import { buildPackage } from "../../src/features/import/read/buildPackage";
import { isVPack, readVPackContainer } from "../../src/features/import/read/vpackContainer";
import { readOperatorKey } from "../core/operator";
import { withTables } from "../database/openDatabase";
import { openTestServer, type TestDatabase, type TestServer, testDatabases } from "../openTestServer";
import { addDeck, filesOf } from "./addDeck";
import { addFirstDecks } from "./firstDecks/addFirstDecks";
import { market } from "./market";
import { type MarketTables, marketMigrations, packageName } from "./tables";

async function openMarket(on?: TestDatabase) {
  const server = await openTestServer({ on });
  await addFirstDecks(withTables<MarketTables>(server.database), server.clock.now());
  const find = async (request: object, language = "en") => {
    const headers = { "Accept-Language": language };
    const { list } = (await server.request(contract.publicDecks, request, { headers })).data as {
      list: { id: number; name: string }[];
    };
    return list;
  };
  return { server, find };
}

async function signIn(server: TestServer, username: string) {
  const person = { username, password: "secret1" };
  const phone = { device_id: "1", device_name: "1", os_type: "android" };
  await server.request(register, { ...person, re_password: "secret1", ...phone });
  return { as: (await server.request(login, person)).data.accessToken };
}

it("finds decks by words, by category including subcategories, and by creator", async () => {
  const { server, find } = await openMarket();
  const names = async (request: object) => (await find(request)).map(({ name }) => name);
  expect(await names({ sort: "latest", size: 2 })).toEqual(["How to learn well", "Hiragana"]);
  expect(await names({ sort: "latest", size: 2, page: 2 })).toEqual(["Phrasal verbs", "Lines of Tang poems"]);
  expect(await names({ keyword: "cet 四六级" })).toEqual(["Phrasal verbs"]);
  // The newer deck has the word only in its description.
  expect(await names({ keyword: "People", sort: "latest" })).toEqual([
    "Capitals people mix up",
    "Phrasal verbs",
  ]);
  for (const keyword of ["四级", "单词", "词汇", "考研"])
    expect((await find({ keyword }, "zh")).map(({ name }) => name)).toEqual(["最常用的动词短语"]);
  expect(await names({ keyword: "quorvale hiragana" })).toEqual(["Hiragana"]);
  expect(await names({ keyword: "%" })).toEqual([]);
  expect(await names({ keyword: "'; DROP TABLE market_decks" })).toEqual([]);

  const { list: categories } = (await server.request(contract.marketCategories)).data as {
    list: Record<string, unknown>[];
  };
  const languages = categories.find(({ name }) => name === "Languages")!;
  expect(await names({ category_id: String(languages.id) })).toEqual(["Hiragana"]);
  const creators = (await server.request(contract.rankedPublishers, { keyword: "青禾" })).data;
  expect(creators).toMatchObject({
    total: 1,
    list: [{ name: "Quorvale Editors", deck_count: 6, is_verified: 1 }],
  });
  expect(await names({ publisher_id: creators.list![0]!.publisher_id })).toHaveLength(6);
});

it("serves a preview and the package, and records who has downloaded it", async () => {
  const { server, find } = await openMarket();
  const [deck] = await find({ keyword: "hiragana" });
  const deck_id = deck!.id;
  const cards = (await server.request(contract.marketDeckCards, { deck_id, size: 2, page: 2 })).data;
  expect(cards).toMatchObject({ total: 40, items: [{ flds: ["う", expect.stringContaining("sea")] }, {}] });

  const anna = await signIn(server, "anna");
  const detail = (await server.request(contract.marketDeckDetail, { deck_id })).data as unknown as {
    deck: { vpack_url: string; package_size: number };
  };
  for (const headers of [
    undefined,
    { Authorization: `Bearer ${anna.as}` },
    { Authorization: "Bearer old" },
  ]) {
    const response = await server.http.request(detail.deck.vpack_url, { headers });
    const file = await response.blob();
    expect(String(file.size)).toBe(response.headers.get("Content-Length"));
    expect(detail.deck.package_size).toBe(file.size);
    expect(await isVPack(file)).toBe(true);
    expect((await readVPackContainer(file)).cardCount).toBe(46);
  }
  expect((await server.request(contract.myMarketDecks, {}, anna)).data).toMatchObject({
    list: [{ market_deck_id: deck_id }],
  });
  expect(await find({ keyword: "hiragana" })).toMatchObject([{ study_count: 1 }]);
});

it.each(testDatabases)("counts all parallel ratings, on the %s database", async (on) => {
  const { server, find } = await openMarket(on);
  const deck_id = (await find({}))[0]!.id;
  const learners = await Promise.all(["anna", "ben", "cleo", "dan"].map((name) => signIn(server, name)));
  await Promise.all(
    learners.map((learner, index) =>
      server.request(contract.reviewDeck, { deck_id, rating: 2 + index }, learner),
    ),
  );
  expect((await find({})).find(({ id }) => id === deck_id)).toMatchObject({ score: 3.5 });
});

it("adds the first decks at the next start if one was interrupted", async () => {
  const server = await openTestServer();
  const database = withTables<MarketTables>(server.database);
  // No database accepts this time, so the first deck fails.
  await expect(addFirstDecks(database, Number.NaN)).rejects.toThrow();
  await addFirstDecks(database, server.clock.now());
  expect((await server.request(contract.publicDecks, {})).data).toMatchObject({ list: { length: 6 } });
});

it("offers the first decks in the learner's language, and does not change a market in use", async () => {
  const server = await openTestServer();
  const database = withTables<MarketTables>(server.database);
  const namesIn = async (language: string, request = {}) => {
    const headers = { "Accept-Language": language };
    const { list } = (await server.request(contract.publicDecks, request, { headers })).data as {
      list: { name: string }[];
    };
    return list.map(({ name }) => name);
  };
  await addFirstDecks(database, server.clock.now());
  expect(await namesIn("zh-CN")).toEqual(expect.arrayContaining(["怎样学得更牢", "五十音"]));
  expect(await namesIn("en-GB")).toEqual(expect.arrayContaining(["How to learn well", "Hiragana"]));
  expect(await namesIn("en-GB", { any_language: 1 })).toEqual([
    ...(await namesIn("en-GB")),
    ...(await namesIn("zh-CN")),
  ]);
  // In older markets, each deck had both languages. Learners who have installed one keep using it.
  await database.deleteFrom("market_decks").where("name", "!=", "五十音").execute();
  await database.updateTable("market_decks").set({ name: "五十音 · Hiragana", language: null }).execute();
  await addFirstDecks(database, server.clock.now());
  expect([await namesIn("zh"), await namesIn("en")]).toEqual([["五十音 · Hiragana"], ["五十音 · Hiragana"]]);
});

it("generates missing questions in the background", async () => {
  const { server, find } = await openMarket();
  const before = await find({});
  await withTables<MarketTables>(server.database)
    .updateTable("market_decks")
    .set({ question_count: null })
    .execute();
  await market.tidy?.({ ...server.context, now: server.clock.now });
  expect(await find({})).toEqual(before);
  expect(before).toContainEqual(expect.objectContaining({ name: "Chemical elements", question_count: 36 }));
});

it("counts one rating per learner, and shows a report only to its author", async () => {
  const { server, find } = await openMarket();
  const [deck] = await find({});
  const deck_id = deck!.id;
  const [anna, ben] = [await signIn(server, "anna"), await signIn(server, "ben")];
  for (const [rating, person] of [
    [1, anna],
    [4, anna],
    [5, ben],
  ] as const)
    expect((await server.request(contract.reviewDeck, { deck_id, rating }, person)).code).toBe(0);
  expect((await server.request(contract.reviewDeck, { deck_id, rating: 6 }, ben)).code).toBe(
    apiCodes.badRequest,
  );
  expect((await server.request(contract.reviewDeck, { deck_id, rating: 5 })).code).toBe(
    apiCodes.loginExpired,
  );
  expect((await server.request(contract.deckReviews, { deck_id })).data.total).toBe(2);
  expect((await find({ sort: "rating" })).find(({ id }) => id === deck_id)).toMatchObject({ score: 4.5 });

  await server.request(contract.reportDeck, { deck_id, reason_type: "spam" }, anna);
  const myReports = (await server.request(contract.myDeckReports, {}, anna)).data;
  expect(myReports).toMatchObject({ total: 1, list: [{ deck_name: deck!.name, status: "pending" }] });
  const report_id = myReports.list![0]!.id;
  expect((await server.request(contract.deckReportDetail, { report_id }, ben)).code).toBe(apiCodes.notFound);
  expect((await server.request(contract.deckReportDetail, { report_id }, anna)).code).toBe(0);

  const report = () => server.request(contract.reportDeck, { deck_id, reason_type: "spam" }, anna);
  const codes = (await Promise.all(Array.from({ length: 30 }, report))).map(({ code }) => code);
  expect(codes.filter((code) => code === apiCodes.tooMany)).toHaveLength(11);
});

it.each(["older", "newer"] as const)(
  "serves the pictures of a preview, from a package in the %s layout",
  async (layout) => {
    const server = await openTestServer();
    const file = await buildPackage({
      layout,
      notes: [{ id: 1, guid: "1", fields: ['<img src="sun &amp; sky.png">', '<img src="%E3%81%8C.png">'] }],
      media: { "sun & sky.png": "bright", "か\u3099.png": "warm", "moon.png": "not shown" },
    });
    const database = withTables<MarketTables>(server.database);
    await addDeck(database, { file, about: { name: "Sky" }, now: server.clock.now() });
    expect(await (await server.http.request(`${filesOf(1)}sun%20%26%20sky.png`)).text()).toBe("bright");
    expect(await (await server.http.request(`${filesOf(1)}%E3%81%8C.png`)).text()).toBe("warm");
    expect((await server.http.request(`${filesOf(1)}moon.png`)).status).toBe(404);
  },
);

it("gives a subdeck a readable name", async () => {
  const server = await openTestServer();
  const notes = [{ id: 1, guid: "1", fields: ["a", "b"], cards: [{ did: 7 }] }];
  const file = await buildPackage({ decks: { 7: "HSK::Level 1" }, notes });
  const database = withTables<MarketTables>(server.database);
  const { name } = await addDeck(database, { file, about: {}, now: server.clock.now() });
  expect(name).toBe("HSK • Level 1");
});

it("gives stored subdecks a readable name, and keeps the other words that find them", async () => {
  const { server, find } = await openMarket();
  const database = withTables<MarketTables>(server.database);
  const file = await buildPackage({ decks: { 7: "C++" }, notes: [{ id: 1, guid: "1", fields: ["a", "b"] }] });
  const about = { name: "C++::Containers", description: "Covers std::vector" };
  const { id } = await addDeck(database, { file, about, now: server.clock.now() });
  const stored = { name: about.name, search: `${about.name}\n${about.description}`.toLowerCase() };
  await database.updateTable("market_decks").set(stored).where("id", "=", id).execute();

  for (const statement of marketMigrations["11 readable names"]!) await sql.raw(statement).execute(database);
  for (const keyword of ["std::vector", "C++ • Containers"])
    expect(await find({ keyword })).toMatchObject([{ id, name: "C++ • Containers" }]);
  expect(await addDeck(database, { file, about, now: server.clock.now() })).toMatchObject({ id });
});

it("finishes a download with the same release, even if the deck is replaced meanwhile", async () => {
  const server = await openTestServer();
  const database = withTables<MarketTables>(server.database);
  const add = async (word: string) => {
    const file = await buildPackage({
      notes: [{ id: 1, guid: "1", fields: [word, "b"] }],
      // Larger than one part in the database.
      media: { "a.bin": randomBytes(900_000) },
    });
    await addDeck(database, { file, about: { name: "Words" }, now: server.clock.now() });
    return Buffer.from(await file.arrayBuffer());
  };
  const oldPackage = await add("old");
  const download = await server.http.request(filesOf(1) + packageName);
  const newPackage = await add("new");
  const tidy = () => market.tidy?.({ ...server.context, now: server.clock.now });
  await tidy();
  expect(oldPackage.equals(Buffer.from(await download.arrayBuffer()))).toBe(true);
  const currentPackage = await (await server.http.request(filesOf(1) + packageName)).arrayBuffer();
  expect(newPackage.equals(Buffer.from(currentPackage))).toBe(true);

  server.clock.set(server.clock.now() + 2 * 3600_000);
  await tidy();
  const releases = await database.selectFrom("market_releases").selectAll().execute();
  expect(releases).toHaveLength(1);
});

it("lets only the operator add and remove decks, and notifies the author of a report", async () => {
  const { server, find } = await openMarket();
  const operator = { headers: { "X-Operator-Key": readOperatorKey(server.context.settings) } };
  const [deck] = await find({ keyword: "hiragana" });
  const anna = await signIn(server, "anna");
  await server.request(contract.reportDeck, { deck_id: deck!.id, reason_type: "copyright" }, anna);
  const answerReport = { do: "answer", id: 1, status: "resolved", note: "The deck is gone." } as const;
  expect((await server.request(contract.marketCommand, answerReport, anna)).code).toBe(apiCodes.forbidden);
  expect((await server.request(contract.marketCommand, answerReport, operator)).code).toBe(0);
  await server.request(contract.marketCommand, { do: "remove", id: deck!.id }, operator);
  expect(await find({ keyword: "hiragana" })).toEqual([]);
  expect((await server.request(contract.myDeckReports, {}, anna)).data).toMatchObject({
    list: [{ status: "resolved", handle_note: "The deck is gone.", deck_name: deck!.name }],
  });
  expect((await server.request(listNotifications, { category: "all" }, anna)).data).toMatchObject({
    list: [{ title: "Your report has been reviewed", action_type: "report", action_target: "1" }],
  });

  const folder = await mkdtemp(join(tmpdir(), "market-"));
  const file = join(folder, "words.apkg");
  await writeFile(
    file,
    new Uint8Array(
      await (await buildPackage({ notes: [{ id: 1, guid: "1", fields: ["a", "b"] }] })).arrayBuffer(),
    ),
  );
  const about = { name: "Words", category: "Languages", publisher: "Ada", badge: "新品", badge_en: "New" };
  const addToUnknownCategory = { do: "add", file, about: { ...about, category: "Strange" } } as const;
  expect((await server.request(contract.marketCommand, addToUnknownCategory, operator)).message).toContain(
    "Strange",
  );
  expect((await server.request(contract.marketCommand, { do: "add", file, about }, operator)).code).toBe(0);
  expect(await find({ keyword: "ada" })).toMatchObject([{ name: "Words", card_count: 1, badge: "New" }]);
  expect(await find({ keyword: "ada" }, "zh")).toMatchObject([{ badge: "新品" }]);
  await rm(folder, { recursive: true });
});

it("shows the operator's details about a creator, in both languages and with a picture", async () => {
  const { server, find } = await openMarket();
  const operator = { headers: { "X-Operator-Key": readOperatorKey(server.context.settings) } };
  const folder = await mkdtemp(join(tmpdir(), "creators-"));
  const picture = join(folder, "lin.PNG");
  await writeFile(picture, "a picture");
  const save = (about: object, more = {}) =>
    server.request(contract.marketCommand, { do: "creator", name: "林老师", about, ...more }, operator);
  const creatorIn = async (language: string) => {
    const headers = { "Accept-Language": language };
    return (await server.request(contract.rankedPublishers, { keyword: "林" }, { headers })).data.list![0]!;
  };
  await save(
    {
      name_en: "Ms. Lin",
      title: "语言老师",
      badge: "年度创作者",
      badge_en: "Of the year",
      website: "lin.example",
    },
    { picture },
  );
  // Details that are not given stay as they are.
  await save({ title_en: "Teacher" });
  await rm(folder, { recursive: true });

  const english = await creatorIn("en");
  expect(english).toMatchObject({ name: "Ms. Lin", title: "Teacher", badge_tag: "Of the year" });
  expect(english).toMatchObject({ website: "lin.example", is_verified: 0 });
  expect(await creatorIn("zh")).toMatchObject({ name: "林老师", title: "语言老师", badge_tag: "年度创作者" });
  const response = await server.http.request(english.avatar_url!);
  expect([response.headers.get("Content-Type"), await response.text()]).toEqual(["image/png", "a picture"]);

  await save({ badge_en: "", title_en: "" });
  expect(await creatorIn("en")).toMatchObject({ title: "语言老师", badge_tag: "年度创作者" });
  expect(await find({ publisher_id: english.publisher_id })).toEqual([]);
});
