import type { Server } from "node:http";
import type { Socket } from "node:net";

/** Normally one. Two can overlap, if a request arrives before the end of the last response is noticed. */
const maxPipelined = 10;

/**
 * Prevents two kinds of denial of service, which keep the server busy for a minute with a few megabytes:
 * pipelining of tiny requests, and bodies of unknown length that arrive byte by byte. Browsers and proxies do
 * neither.
 */
export function refuseFloods(server: Server) {
  const runningRequests = new WeakMap<Socket, number>();
  server.prependListener("request", ({ socket, headers }, response) => {
    const count = (runningRequests.get(socket) ?? 0) + 1;
    runningRequests.set(socket, count);
    response.once("close", () => runningRequests.set(socket, runningRequests.get(socket)! - 1));
    if (count > maxPipelined || headers["transfer-encoding"]) socket.destroy();
  });
}
