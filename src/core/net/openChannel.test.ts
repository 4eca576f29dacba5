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
  channels.handle(echo, {
    admit: async ({ ticket }) =>
      ticket === "forged" ? undefined : { accountId: ticket.length, loginId: 1, by: ticket },
    open: (connection, { by }) => ({
      onMessage({ data: { text } }) {
        events.push(`${by} says ${text.slice(0, 10)}`);
        connection.send({ action: "said", data: { by, text } });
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
  const received: string[] = [];
  const connect = (ticket: string) =>
    openChannel(echo, {
      origin,
      query: { ticket },
      WebSocket: WebSocket as unknown as typeof globalThis.WebSocket,
      onMessage: ({ data: { by, text } }) => received.push(`${by}: ${text}`),
      onLost: () => received.push("lost"),
    });
  return { channels, events, received, connect };
}

it("sends messages both ways until the app closes the connection", async () => {
  const { connect, events, received } = await openEcho();
  const connection = await connect("Anna");
  expect(connection.send({ action: "say", data: { text: "你好" } })).toBe(true);
  await expect.poll(() => received).toEqual(["Anna: 你好"]);
  connection.close();
  expect(connection.send({ action: "say", data: { text: "late" } })).toBe(false);
  await expect.poll(() => events).toEqual(["Anna says 你好", "Anna has left"]);
  expect(received).toHaveLength(1);
});

it("refuses a client with an invalid ticket", async () => {
  const { connect, events } = await openEcho();
  await expect(connect("forged")).rejects.toThrow("网络连接失败");
  expect(events).toEqual([]);
});

it.each([
  ["an oversized message", [20_000]],
  ["a flood of messages", Array(100).fill(1)],
])("disconnects a client that sends %s", async (_what, lengths) => {
  const { connect, received, events } = await openEcho();
  const connection = await connect("Anna");
  for (const length of lengths) connection.send({ action: "say", data: { text: "x".repeat(length) } });
  await expect.poll(() => received.at(-1)).toBe("lost");
  expect(events.at(-1)).toBe("Anna is gone");
  expect(events.length).toBeLessThan(70);
});

it("limits connections and messages per account, not per connection", async () => {
  const { connect, events } = await openEcho();
  const connections = [];
  for (let index = 0; index < 12; index += 1) connections.push(await connect("Anna"));
  const ben = await connect("Ben");
  await expect.poll(() => events).toEqual(["Anna is gone", "Anna is gone"]);
  for (let index = 0; index < 20; index += 1)
    for (const connection of connections) connection.send({ action: "say", data: { text: "x" } });
  ben.send({ action: "say", data: { text: "x" } });
  await expect.poll(() => events).toContain("Ben says x");
  await expect.poll(() => events.filter((event) => event === "Anna is gone").length).toBeGreaterThan(6);
  expect(events.filter((event) => event === "Anna says x").length).toBeLessThan(70);
});

it("stops at once, even with open connections", async () => {
  const { channels, connect, received } = await openEcho();
  await connect("Anna");
  await channels.stop();
  await expect.poll(() => received).toEqual(["lost"]);
  await expect(connect("Ben")).rejects.toThrow();
});
