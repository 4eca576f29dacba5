import { once } from "node:events";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import * as v from "valibot";
import { afterEach, expect, it } from "vitest";
import { WebSocket } from "ws";
import { Channels } from "../../../server/core/Channels";
import { channel } from "./contract/channel";
import { openChannel } from "./openChannel";

const echo = channel({
  path: "/echo",
  query: v.object({ ticket: v.string() }),
  fromApp: { say: v.object({ text: v.string() }) },
  fromServer: { said: v.object({ by: v.string(), text: v.optional(v.string(), "nothing") }) },
});

const stops: (() => Promise<void>)[] = [];
afterEach(async () => {
  for (const stop of stops.splice(0)) await stop();
});

/** Starts a server that accepts any name as a ticket, except "forged", and records what happens. */
async function openEcho() {
  const channels = new Channels(Date.now);
  const events: string[] = [];
  channels.answer(echo, {
    admit: async ({ ticket }) =>
      ticket === "forged" ? undefined : { accountId: ticket.length, loginId: 1, by: ticket },
    open: (line, { by }) => ({
      onMessage({ data: { text } }) {
        events.push(`${by} says ${text.slice(0, 10)}`);
        line.send({ action: "said", data: { by, text } });
      },
      onClose: ({ hasLeft }) => events.push(`${by} ${hasLeft ? "has left" : "is gone"}`),
    }),
  });
  const server = createServer().listen(0, "127.0.0.1");
  server.on("upgrade", channels.upgrade);
  await once(server, "listening");
  stops.push(async () => {
    await channels.stop();
    await new Promise((resolve) => server.close(resolve));
  });
  const origin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  const heard: string[] = [];
  const enter = (ticket: string) =>
    openChannel(echo, {
      origin,
      query: { ticket },
      WebSocket: WebSocket as unknown as typeof globalThis.WebSocket,
      onMessage: ({ data: { by, text } }) => heard.push(`${by}: ${text}`),
      onLost: () => heard.push("lost"),
    });
  return { channels, events, heard, enter };
}

it("sends messages both ways until the app closes the connection", async () => {
  const { enter, events, heard } = await openEcho();
  const line = await enter("Anna");
  expect(line.send({ action: "say", data: { text: "你好" } })).toBe(true);
  await expect.poll(() => heard).toEqual(["Anna: 你好"]);
  line.close();
  expect(line.send({ action: "say", data: { text: "late" } })).toBe(false);
  await expect.poll(() => events).toEqual(["Anna says 你好", "Anna has left"]);
  expect(heard).toHaveLength(1);
});

it("refuses a client with an invalid ticket", async () => {
  const { enter, events } = await openEcho();
  await expect(enter("forged")).rejects.toThrow("网络连接失败");
  expect(events).toEqual([]);
});

it.each([
  ["an oversized message", [20_000]],
  ["a flood of messages", Array(100).fill(1)],
])("disconnects a client that sends %s", async (_what, lengths) => {
  const { enter, heard, events } = await openEcho();
  const line = await enter("Anna");
  for (const length of lengths) line.send({ action: "say", data: { text: "x".repeat(length) } });
  await expect.poll(() => heard.at(-1)).toBe("lost");
  expect(events.at(-1)).toBe("Anna is gone");
  expect(events.length).toBeLessThan(70);
});

it("limits connections and messages per account, not per connection", async () => {
  const { enter, events } = await openEcho();
  const lines = [];
  for (let index = 0; index < 12; index += 1) lines.push(await enter("Anna"));
  const ben = await enter("Ben");
  await expect.poll(() => events).toEqual(["Anna is gone", "Anna is gone"]);
  for (let index = 0; index < 20; index += 1)
    for (const line of lines) line.send({ action: "say", data: { text: "x" } });
  ben.send({ action: "say", data: { text: "x" } });
  await expect.poll(() => events).toContain("Ben says x");
  await expect.poll(() => events.filter((event) => event === "Anna is gone").length).toBeGreaterThan(6);
  expect(events.filter((event) => event === "Anna says x").length).toBeLessThan(70);
});

it("stops at once, even with open connections", async () => {
  const { channels, enter, heard } = await openEcho();
  await enter("Anna");
  await channels.stop();
  await expect.poll(() => heard).toEqual(["lost"]);
  await expect(enter("Ben")).rejects.toThrow();
});
