import { once } from "node:events";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { expect, it, onTestFinished } from "vitest";
import { WebSocket } from "ws";
import { apiBase } from "../../src/core/net/contract/endpoint";
import { gameChannel } from "../../src/core/net/contract/game";
import { type CallerKey, currentCaller, runAsCaller } from "../queue/currentCaller";
import { Channels } from "./Channels";

/** Connects account 7 from the network of a school. */
async function connect(onMessage: (sender: CallerKey) => void = () => {}) {
  const channels = new Channels(() => 0);
  channels.handle(gameChannel, {
    admit: async () => ({ accountId: 7, loginId: 1 }),
    open: () => ({ onMessage: () => onMessage(currentCaller()), onClose: () => {} }),
  });
  const server = createServer().on("upgrade", (...request) =>
    runAsCaller({ network: "a school's", caller: "a school's" }, () => channels.upgrade(...request)),
  );
  onTestFinished(async () => {
    await channels.stop();
    server.close();
  });
  await once(server.listen(0, "127.0.0.1"), "listening");
  const { port } = server.address() as AddressInfo;
  const socket = new WebSocket(`ws://127.0.0.1:${port}${apiBase}${gameChannel.path}?ticket=1`);
  await once(socket, "open");
  return socket;
}

it("counts messages for the account that sent them", async () => {
  const sender = new Promise<CallerKey>((resolve) => {
    connect(resolve).then((socket) => socket.send(JSON.stringify({ action: "match_cancel", data: {} })));
  });
  expect(await sender).toEqual({ network: "a school's", caller: "account 7" });
});

it("disconnects a client that floods it with pongs", async () => {
  const socket = await connect();
  const closed = once(socket, "close");
  for (let count = 0; count < 100; count += 1) socket.pong();
  await closed;
});
