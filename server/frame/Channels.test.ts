import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { expect, it } from "vitest";
import { WebSocket } from "ws";
import { apiBase } from "../../src/core/net/contract/endpoint";
import { gameChannel } from "../../src/core/net/contract/game";
import { type Asker, whoAsks, workFor } from "../turns/whoAsks";
import { Channels } from "./Channels";

it("takes the turns of whoever speaks, or a flood of messages would hold up everybody", async () => {
  const channels = new Channels(Date.now);
  const heard = new Promise<Asker>((hear) =>
    channels.answer(gameChannel, {
      admit: async () => ({ accountId: 7, loginId: 1 }),
      open: () => ({ hear: () => hear(whoAsks()), ended: () => {} }),
    }),
  );
  const server = createServer().on("upgrade", (...arrived) =>
    workFor({ network: "a school's", caller: "a school's" }, () => channels.upgrade(...arrived)),
  );
  await new Promise<void>((listening) => server.listen(0, "127.0.0.1", listening));
  const { port } = server.address() as AddressInfo;
  const socket = new WebSocket(`ws://127.0.0.1:${port}${apiBase}${gameChannel.path}?ticket=1`);
  socket.on("open", () => socket.send(JSON.stringify({ action: "match_cancel", data: {} })));
  expect(await heard).toEqual({ network: "a school's", caller: "account 7" });
  await channels.stop();
  server.close();
});
