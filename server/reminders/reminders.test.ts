import { createECDH, randomBytes } from "node:crypto";
import { createSocket } from "node:dgram";
import { createServer } from "node:http";
import { createRequire } from "node:module";
import { type AddressInfo, createServer as listenOnly } from "node:net";
import { afterAll, beforeAll, beforeEach, expect, it } from "vitest";
import {
  deleteReminder,
  reminderKey,
  saveFreeDays,
  saveReminder,
} from "../../src/core/net/contract/reminders";
import { withTables } from "../database/openDatabase";
import { openTestServer, type TestServer } from "../openTestServer";
import { nextReminder, studyDayThere } from "./nextReminder";
import { mayBePublic, resolver } from "./publicAgent";
import { sendDueReminders } from "./sendDueReminders";
import type { ReminderTables } from "./tables";

const ece = createRequire(import.meta.url)("http_ece");

/** Simulates a push service, and the phone that it delivers to. */
const phone = { keys: createECDH("prime256v1"), auth: randomBytes(16) };
phone.keys.generateKeys();
let responseStatus = 201;
const received: { path: string; message: unknown; vapid: string }[] = [];
const pushService = createServer(async (request, response) => {
  const parts: Buffer[] = [];
  for await (const part of request) parts.push(part as Buffer);
  const options = {
    version: "aes128gcm",
    privateKey: phone.keys,
    authSecret: phone.auth.toString("base64url"),
  };
  received.push({
    path: request.url ?? "",
    message: JSON.parse(ece.decrypt(Buffer.concat(parts), options).toString()),
    vapid: request.headers.authorization ?? "",
  });
  response.writeHead(responseStatus).end();
});
let origin = "";
beforeAll(async () => {
  await new Promise<void>((resolve) => pushService.listen(0, "127.0.0.1", resolve));
  origin = `http://127.0.0.1:${(pushService.address() as AddressInfo).port}`;
});
afterAll(() => {
  pushService.close();
});

let server: TestServer;
beforeEach(async () => {
  server = await openTestServer({ pushesNearby: true });
  received.length = 0;
  responseStatus = 201;
});

const reminder = (
  name: string,
  time: Partial<{ hour: number; minute: number; time_zone: string; language: "zh" | "en" }> = {},
) => ({
  endpoint: `${origin}/${name}`,
  p256dh: phone.keys.getPublicKey("base64url"),
  auth: phone.auth.toString("base64url"),
  ...{ hour: 8, minute: 30, time_zone: "Europe/Berlin", language: "en" as const },
  ...time,
});

const sendDue = () => sendDueReminders({ ...server.context, database: withTables(server.database) });
async function sendAt(moment: string) {
  server.clock.set(moment);
  await sendDue();
  return received.splice(0).map(({ path }) => path);
}

it("sends each phone one encrypted reminder a day, at its time", async () => {
  server.clock.set("2026-03-10T00:00Z");
  await server.request(saveReminder, reminder("anna"));
  await server.request(saveReminder, reminder("bo", { time_zone: "Asia/Shanghai", language: "zh" }));
  expect(await sendAt("2026-03-10T00:29Z")).toEqual([]);
  expect(await sendAt("2026-03-10T00:30Z")).toEqual(["/bo"]);
  server.clock.set("2026-03-10T07:30Z");
  // Two servers send at the same time.
  await Promise.all([sendDue(), sendDue()]);
  const { public_key } = (await server.request(reminderKey)).data;
  expect(received).toEqual([
    {
      path: "/anna",
      message: { title: "Study Reminder", body: "Cards are waiting for you today. Keep your streak going!" },
      vapid: expect.stringMatching(new RegExp(`^vapid t=[\\w.-]+, k=${public_key}$`)),
    },
  ]);
  received.length = 0;
  expect(await sendAt("2026-03-10T07:31Z")).toEqual([]);
  expect(await sendAt("2026-03-11T07:30Z")).toEqual(["/anna"]);
});

it("skips days without cards, days on which the server was down, and phones that are gone", async () => {
  server.clock.set("2026-03-10T00:00Z");
  const anna = reminder("anna");
  await server.request(saveReminder, anna);
  // Until four in the morning, it is still the day before.
  await server.request(saveFreeDays, { endpoint: anna.endpoint, free_days: 3 });
  expect(await sendAt("2026-03-10T07:30Z")).toEqual([]);
  expect(await sendAt("2026-03-11T07:30Z")).toEqual([]);
  expect(await sendAt("2026-03-12T07:30Z")).toEqual(["/anna"]);
  // The learner has finished the day, and then added cards.
  for (const free_days of [2, 0]) await server.request(saveFreeDays, { endpoint: anna.endpoint, free_days });
  expect(await sendAt("2026-03-13T07:30Z")).toEqual(["/anna"]);
  expect(await sendAt("2026-03-15T12:00Z")).toEqual([]);
  responseStatus = 410;
  expect(await sendAt("2026-03-16T07:30Z")).toEqual(["/anna"]);
  responseStatus = 201;
  expect(await sendAt("2026-03-17T07:30Z")).toEqual([]);

  await server.request(saveReminder, anna);
  await server.request(deleteReminder, { endpoint: anna.endpoint });
  expect(await sendAt("2026-03-18T07:30Z")).toEqual([]);
});

it("deletes an address after two weeks of failures, but keeps one that has worked in between", async () => {
  server.clock.set("2026-03-01T00:00Z");
  for (const name of ["anna", "stranger"]) await server.request(saveReminder, reminder(name));
  responseStatus = 500;
  for (let day = 1; day <= 13; day += 1) await sendAt(`2026-03-${String(day).padStart(2, "0")}T07:30Z`);
  // The push service works for one reminder.
  responseStatus = 201;
  await server.request(saveReminder, reminder("stranger", { hour: 20 }));
  expect(await sendAt("2026-03-14T07:30Z")).toEqual(["/anna"]);
  responseStatus = 500;
  expect(await sendAt("2026-03-14T19:30Z")).toEqual(["/stranger"]);
  expect(await sendAt("2026-03-15T07:30Z")).toEqual(["/anna"]);
  expect(await sendAt("2026-03-15T19:30Z")).toEqual([]);
});

it.each([
  // The clocks change on 29 March: a day has 23 hours, and eight in the morning stays eight.
  ["Europe/Berlin", 8, "2026-03-28T09:00Z", "2026-03-29T06:00Z"],
  // There is no half past two on that day.
  ["Europe/Berlin", 2.5, "2026-03-28T20:00Z", "2026-03-29T01:30Z"],
  ["Asia/Kolkata", 21, "2026-03-28T15:29Z", "2026-03-28T15:30Z"],
  ["Asia/Kolkata", 21, "2026-03-28T15:30Z", "2026-03-29T15:30Z"],
  ["Pacific/Auckland", 0, "2026-01-01T12:00Z", "2026-01-02T11:00Z"],
  ["America/Los_Angeles", 23, "2026-01-01T02:00Z", "2026-01-01T07:00Z"],
])("in %s, %s o'clock after %s is %s", (timeZone, time, now, next) => {
  const [hour, minute] = [Math.floor(time), (time % 1) * 60];
  expect(new Date(nextReminder({ hour, minute, timeZone }, Date.parse(now))).toISOString()).toBe(
    new Date(next).toISOString(),
  );
});

it("ends a study day at four in the morning, local time", () => {
  expect(studyDayThere(Date.parse("2026-03-10T02:59Z"), "Europe/Berlin")).toBe("2026-03-09");
  expect(studyDayThere(Date.parse("2026-03-10T03:00Z"), "Europe/Berlin")).toBe("2026-03-10");
});

it("corrects the next time after the server's clock was ahead", async () => {
  server.clock.set("2026-03-10T00:00Z");
  await server.request(saveReminder, reminder("anna"));
  expect(await sendAt("2027-06-01T12:00Z")).toEqual([]);
  expect(await sendAt("2026-03-10T00:01Z")).toEqual([]);
  expect(await sendAt("2026-03-10T07:30Z")).toEqual(["/anna"]);
});

it("does not connect to internal addresses behind a hostname, and keeps the reminder if DNS fails", async () => {
  let connections = 0;
  const internalServer = listenOnly((socket) => {
    connections += 1;
    socket.destroy();
  });
  await new Promise<void>((resolve) => internalServer.listen(0, "127.0.0.1", resolve));
  const dnsServer = createSocket("udp4", (query, client) => {
    if (query.includes("silent")) return;
    const end = query.indexOf(0, 12) + 5;
    const isForIPv4 = query.readUInt16BE(end - 4) === 1;
    const header = Buffer.from(query.subarray(0, 12));
    header.writeUInt16BE(0x8180, 2);
    header.writeUInt16BE(isForIPv4 ? 1 : 0, 6);
    header.writeUInt32BE(0, 8);
    const record = Buffer.from([0xc0, 12, 0, 1, 0, 1, 0, 0, 0, 0, 0, 4, 127, 0, 0, 1]);
    const parts = [header, query.subarray(12, end), ...(isForIPv4 ? [record] : [])];
    dnsServer.send(Buffer.concat(parts), client.port, client.address);
  });
  await new Promise<void>((resolve) => dnsServer.bind(0, "127.0.0.1", resolve));
  const dnsServers = resolver.getServers();
  resolver.setServers([`127.0.0.1:${dnsServer.address().port}`]);
  try {
    server = await openTestServer({ pushesNearby: false });
    server.clock.set("2026-03-10T00:00Z");
    const { port } = internalServer.address() as AddressInfo;
    for (const name of ["inner", "silent"])
      await server.request(saveReminder, {
        ...reminder("anna"),
        endpoint: `https://${name}.example:${port}/`,
      });
    await sendAt("2026-03-10T07:30Z");
    expect(connections).toBe(0);
    const reminders = await withTables<ReminderTables>(server.database)
      .selectFrom("reminders")
      .select("next_at")
      .execute();
    expect(reminders.map(({ next_at }) => next_at.toISOString())).toEqual(
      Array.from({ length: 2 }, () => "2026-03-11T07:30:00.000Z"),
    );
  } finally {
    resolver.setServers(dnsServers);
    dnsServer.close();
    internalServer.close();
  }
});

it.each([
  ["http://example.com/push", false],
  ["https://127.0.0.1/", false],
  ["https://[::1]/", false],
  ["https://[::7f00:1]/", false],
  ["https://[::ffff:10.0.0.1]/", false],
  ["https://[64:ff9b:1::a00:1]/", false],
  ["https://[2002:a00:1::]/", false],
  ["https://[fec0::1]/", false],
  ["https://192.168.1.4:8443/", false],
  ["https://93.184.216.34/", true],
  ["https://[2606:4700::1111]/", true],
])("allows %s: %s", (url, isAllowed) => {
  expect(mayBePublic(url)).toBe(isAllowed);
});
