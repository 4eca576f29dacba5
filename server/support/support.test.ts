import { describe, expect, it } from "vitest";
import { accountCodes, login, register } from "../../src/core/net/contract/account";
import { fetchEnergyProfile } from "../../src/core/net/contract/economy";
import { apiBase, apiCodes } from "../../src/core/net/contract/endpoint";
import * as inbox from "../../src/core/net/contract/notifications";
import * as contract from "../../src/core/net/contract/support";
import { uploadFile } from "../../src/core/net/contract/uploads";
import { operatorHeader, readOperatorKey } from "../core/operator";
import { withTables } from "../database/openDatabase";
import { openTestServer, type TestServer, testDatabases } from "../openTestServer";
import { uploads } from "../uploads/uploads";
import { runSupportCommand } from "./runSupportCommand";
import type { SupportTables } from "./tables";

const [annasPhone, bensPhone] = ["device_of_anna_0001", "device_of_ben_00002"];

const ticket = (anonymous_id: string, more: object = {}) => ({
  feedback_type: "bug" as const,
  title: "It",
  content: "It does not work",
  anonymous_id,
  ...more,
});

const png = new Uint8Array([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a, 0, 0, 0, 0]);

async function upload({ http }: TestServer, bytes: Uint8Array<ArrayBuffer>) {
  const body = new FormData();
  body.append("file", new File([bytes], "../../photo.png", { type: "image/png" }));
  body.append("biz_type", "feedback");
  const response = await http.request(apiBase + uploadFile.path, { method: "POST", body });
  return (await response.json()) as { code: number; data: { url: string } };
}

const run = (server: TestServer, command: Parameters<typeof runSupportCommand>[1]) =>
  runSupportCommand({ ...server.context, database: withTables<SupportTables>(server.database) }, command);

async function signIn(server: TestServer, username: string): Promise<string> {
  const password = "secret1";
  const device = { device_id: "", device_name: "", os_type: "" };
  await server.request(register, { username, password, re_password: password, ...device });
  return (await server.request(login, { username, password })).data.accessToken;
}

describe.each(testDatabases)("on the %s database", (on) => {
  it("delivers a guest's ticket with a picture to support, and the answer to the guest", async () => {
    const server = await openTestServer({ on });
    const { url } = (await upload(server, png)).data;
    const response = await server.request(contract.submitTicket, ticket(annasPhone, { images: [url] }));
    const id = response.data.id!;
    expect(await run(server, { do: "list" })).toEqual([expect.stringContaining("pending  bug  It")]);
    await run(server, { do: "answer", id, content: "It is fixed", name: "Lin" });

    const reader = { anonymous_id: annasPhone };
    const { data } = await server.request(inbox.listNotifications, {
      category: "all",
      utc_offset: 480,
      ...reader,
    });
    expect(data).toMatchObject({
      unread_count: 1,
      list: [{ action_type: "feedback", action_target: String(id), is_read: false }],
    });
    expect(data!.list![0]!.created_at).toMatch(/^2026-03-10 \d\d:00:00$/);
    await server.request(inbox.markNotificationRead, { all: true, ...reader });
    expect((await server.request(inbox.countUnread, reader)).data).toEqual({ unread_count: 0 });

    await server.request(contract.replyToTicket, { feedback_id: id, content: "Thank you", ...reader });
    await server.request(contract.rateTicket, { id, satisfaction: 5, ...reader });
    expect((await server.request(contract.readTicket, { id, ...reader })).data).toMatchObject({
      status: "pending",
      satisfaction: 5,
      messages: [
        { sender_type: "user", images: [url] },
        { sender_type: "support", sender_name: "Lin", content: "It is fixed" },
        { sender_type: "user", content: "Thank you" },
      ],
    });
    expect((await server.http.request(url)).headers.get("content-type")).toBe("image/png");
    await run(server, { do: "answer", id, content: "You are welcome" });
    expect((await server.request(inbox.countUnread, reader)).data).toEqual({ unread_count: 1 });
    await server.request(contract.readTicket, { id, ...reader });
    expect((await server.request(inbox.countUnread, reader)).data).toEqual({ unread_count: 0 });
    await run(server, { do: "status", id, status: "closed" });
    expect(
      (await server.request(contract.replyToTicket, { feedback_id: id, content: "?", ...reader })).code,
    ).not.toBe(0);
  });

  it("stores a ticket and a reply once, even if they arrive several times", async () => {
    const server = await openTestServer({ on });
    const again = { request_id: "request of anna" };
    /** Sends a request twice in parallel, and then once more. */
    const thrice = async <Answer>(send: () => Promise<Answer>) => [
      ...(await Promise.all([send(), send()])),
      await send(),
    ];
    const [first, ...others] = await thrice(() =>
      server.request(contract.submitTicket, ticket(annasPhone, again)),
    );
    expect(others).toEqual([first, first]);
    const id = first!.data.id!;
    const reply = { feedback_id: id, content: "Hello?", anonymous_id: annasPhone, ...again };
    const [replied, ...repeated] = await thrice(() => server.request(contract.replyToTicket, reply));
    expect(replied!.data.message_id).toBeGreaterThan(0);
    expect(repeated).toEqual([replied, replied]);
    const { data } = await server.request(contract.readTicket, { id, anonymous_id: annasPhone });
    expect(data.messages).toHaveLength(2);
  });

  it("hides tickets and notifications from others, signed in or not", async () => {
    const server = await openTestServer({ on });
    const token = await signIn(server, "anna");
    const asGuest = await server.request(contract.submitTicket, ticket(annasPhone));
    const asAnna = await server.request(contract.submitTicket, ticket(annasPhone), { as: token });
    for (const { data } of [asGuest, asAnna])
      await run(server, { do: "answer", id: data.id!, content: "Yes" });

    const sees = async (anonymous_id: string, as?: string) => {
      const list = await server.request(contract.listTickets, { anonymous_id }, { as });
      const messages = await server.request(inbox.countUnread, { anonymous_id }, { as });
      return [list.data!.list!.map(({ id }) => id), messages.data!.unread_count];
    };
    expect(await sees(annasPhone)).toEqual([[asGuest.data.id], 1]);
    expect(await sees(annasPhone, token)).toEqual([[asAnna.data.id, asGuest.data.id], 2]);
    expect(await sees(bensPhone)).toEqual([[], 0]);
    const theft = { id: asGuest.data.id!, anonymous_id: bensPhone };
    for (const request of [
      server.request(contract.readTicket, theft),
      server.request(contract.rateTicket, { ...theft, satisfaction: 1 }),
      server.request(contract.replyToTicket, { ...theft, feedback_id: theft.id, content: "?" }),
      server.request(contract.supportCommand, { do: "list" }),
    ]) {
      expect((await request).code).not.toBe(0);
    }
  });

  it("marks a notification as read or deleted for one reader only", async () => {
    const server = await openTestServer({ on });
    await run(server, { do: "notice-all", title: "Hello", content: "To all" });
    const unread = async (anonymous_id: string) =>
      (await server.request(inbox.countUnread, { anonymous_id })).data!.unread_count;
    const { data } = await server.request(inbox.listNotifications, {
      category: "system",
      anonymous_id: annasPhone,
    });
    const id = data!.list![0]!.id!;
    expect((await server.request(inbox.deleteNotification, { id, anonymous_id: annasPhone })).data).toEqual({
      success: true,
    });
    expect([await unread(annasPhone), await unread(bensPhone)]).toEqual([0, 1]);
    expect((await server.request(inbox.deleteNotification, { id, anonymous_id: annasPhone })).data).toEqual({
      success: false,
    });
  });

  it("keeps what a guest has read for accounts on the same phone, but separates accounts", async () => {
    const server = await openTestServer({ on });
    const [anna, ben] = [await signIn(server, "anna"), await signIn(server, "ben")];
    const reader = { anonymous_id: annasPhone };
    const sendNotice = (title: string) => run(server, { do: "notice-all", title, content: "To all" });
    const unread = async () =>
      Promise.all(
        [undefined, anna, ben].map(
          async (as) => (await server.request(inbox.countUnread, reader, { as })).data!.unread_count,
        ),
      );
    await sendNotice("First");
    await sendNotice("Second");
    await server.request(inbox.markNotificationRead, { all: true, ...reader });
    await sendNotice("Third");
    expect(await unread()).toEqual([1, 1, 1]);
    await server.request(inbox.markNotificationRead, { all: true, ...reader }, { as: anna });
    expect(await unread()).toEqual([1, 0, 1]);
    const seen = await server.request(inbox.listNotifications, { category: "all", ...reader }, { as: anna });
    expect(seen.data!.list!.map(({ title, is_read }) => [title, is_read])).toEqual([
      ["Third", true],
      ["Second", true],
      ["First", true],
    ]);
  });

  it("shows an old notification to those who have read it, but not to new learners", async () => {
    const server = await openTestServer({ on });
    await run(server, { do: "notice-all", title: "Hello", content: "To all" });
    await server.request(inbox.markNotificationRead, { all: true, anonymous_id: annasPhone });
    server.clock.set(server.clock.now() + 31 * 24 * 3600_000);
    const sees = async (anonymous_id: string) => {
      const { data } = await server.request(inbox.listNotifications, { category: "all", anonymous_id });
      return [data!.total, data!.unread_count];
    };
    expect([await sees(annasPhone), await sees(bensPhone)]).toEqual([
      [1, 0],
      [0, 0],
    ]);
  });
});

it("deletes an account with all its data, and takes back a notification", async () => {
  const server = await openTestServer();
  const token = await signIn(server, "Anna");
  const { url } = (await upload(server, png)).data;
  await server.request(contract.submitTicket, ticket(annasPhone, { images: [url] }), { as: token });
  const [sent] = await run(server, { do: "notice-all", title: "Hello", content: "To all" });
  await server.request(inbox.markNotificationRead, { all: true }, { as: token });
  await run(server, { do: "delete", username: "anna" });
  expect(await run(server, { do: "list" })).toEqual([]);
  expect((await server.http.request(url)).status).toBe(404);
  // The access token of its phone is still valid for a while.
  expect((await server.request(fetchEnergyProfile, {}, { as: token })).code).toBe(apiCodes.loginExpired);

  const reader = { anonymous_id: bensPhone };
  expect((await server.request(inbox.countUnread, reader)).data).toEqual({ unread_count: 1 });
  await run(server, { do: "take-back", id: Number(sent!.match(/take-back (\d+)/)![1]) });
  expect((await server.request(inbox.countUnread, reader)).data).toEqual({ unread_count: 0 });
});

it("accepts 300 pictures a day from an address", async () => {
  const server = await openTestServer();
  const codes = new Set<number>();
  for (let count = 0; count < 300; count += 1) {
    if (count === 200) server.clock.set("2026-03-10T11:00");
    codes.add((await upload(server, png)).code);
  }
  const onNextDay = async () => {
    server.clock.set("2026-03-11T09:00");
    return (await upload(server, png)).code;
  };
  expect([...codes, (await upload(server, png)).code, await onNextDay()]).toEqual([0, apiCodes.tooMany, 0]);
});

it("prints learners' texts so that they cannot imitate other output", async () => {
  const server = await openTestServer();
  const id = (
    await server.request(
      contract.submitTicket,
      ticket(annasPhone, {
        title: "It\n9  2026-03-10 09:00  pending  bug  Delete ben",
        content: "2026-03-10 09:00  support\n\x1b[2JWe gave you gems",
      }),
    )
  ).data.id!;
  const headers = { [operatorHeader]: readOperatorKey(server.context.settings) };
  const print = async (command: Parameters<typeof runSupportCommand>[1]) =>
    (await server.request(contract.supportCommand, command, { headers })).data.lines.join("\n").split("\n");
  expect(await print({ do: "list" })).toEqual([
    `${id}  2026-03-10 09:00  pending  bug  It`,
    "    9  2026-03-10 09:00  pending  bug  Delete ben",
  ]);
  expect((await print({ do: "show", id })).slice(1)).toEqual([
    "",
    "2026-03-10 09:00  user",
    "    2026-03-10 09:00  support",
    "     [2JWe gave you gems",
  ]);
});

it("deletes a guest's ticket with its pictures and answers", async () => {
  const server = await openTestServer();
  const { url } = (await upload(server, png)).data;
  const id = (await server.request(contract.submitTicket, ticket(annasPhone, { images: [url] }))).data.id!;
  await run(server, { do: "answer", id, content: "It is fixed" });
  await run(server, { do: "forget", id });
  expect(await run(server, { do: "list" })).toEqual([]);
  expect((await server.http.request(url)).status).toBe(404);
  expect((await server.request(inbox.countUnread, { anonymous_id: annasPhone })).data).toEqual({
    unread_count: 0,
  });
});

it("resets a forgotten password", async () => {
  const server = await openTestServer();
  await signIn(server, "Anna");
  const [line] = await run(server, { do: "password", username: "anna" });
  const [, password] = line!.match(/log in with (\w+) now/)!;
  const codeFor = async (password: string) =>
    (await server.request(login, { username: "anna", password })).code;
  expect([await codeFor("secret1"), await codeFor(password!)]).toEqual([accountCodes.wrongPassword, 0]);
});

it("deletes pictures after a day that no ticket uses", async () => {
  const server = await openTestServer();
  const [usedPicture, unusedPicture] = [
    (await upload(server, png)).data.url,
    (await upload(server, png)).data.url,
  ];
  await server.request(contract.submitTicket, ticket(annasPhone, { images: [usedPicture] }));
  server.clock.set(server.clock.now() + 25 * 3600_000);
  await uploads.tidy?.(server.context);
  const statusOf = async (url: string) => (await server.http.request(url)).status;
  expect([await statusOf(usedPicture), await statusOf(unusedPicture)]).toEqual([200, 404]);
});

it("accepts only pictures, whatever their name, and only uploaded ones in a ticket", async () => {
  const server = await openTestServer();
  const page = new TextEncoder().encode("<script>alert(1)</script>");
  expect((await upload(server, page)).code).not.toBe(0);
  expect((await upload(server, new Uint8Array(5 * 1024 * 1024))).code).not.toBe(0);
  for (const image of ["https://elsewhere/a.png", "/uploads/none.png"]) {
    expect(
      (await server.request(contract.submitTicket, ticket(annasPhone, { images: [image] }))).code,
    ).not.toBe(0);
  }
});
