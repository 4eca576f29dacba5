import { once } from "node:events";
import { createServer } from "node:http";
import { type AddressInfo, connect } from "node:net";
import { expect, it } from "vitest";
import { refuseFloods } from "./refuseFloods";

it("closes a connection with a hundred pipelined requests, but not one with sequential requests", async () => {
  const server = createServer((_request, response) => setTimeout(() => response.end("a"), 1));
  refuseFloods(server);
  await once(server.listen(0, "127.0.0.1"), "listening");
  const { port } = server.address() as AddressInfo;
  const request = "GET / HTTP/1.1\r\nHost: a\r\n\r\n";
  const sequential = connect(port, "127.0.0.1");
  for (let count = 0; count < 50; count += 1) {
    sequential.write(request);
    expect(String(await once(sequential, "data"))).toContain("200 OK");
  }
  sequential.destroy();
  const pipelined = connect(port, "127.0.0.1").on("error", () => {});
  pipelined.write(request.repeat(100));
  let responses = "";
  pipelined.on("data", (text) => {
    responses += text;
  });
  await once(pipelined, "close");
  expect(responses.split("200 OK").length).toBeLessThan(20);
  server.close();
});

it("rejects bodies without a length, which could arrive byte by byte", async () => {
  const server = createServer(async (request, response) =>
    response.end(`${(await request.toArray()).length}`),
  );
  refuseFloods(server);
  await once(server.listen(0, "127.0.0.1"), "listening");
  const { port } = server.address() as AddressInfo;
  const send = (init: RequestInit) =>
    fetch(`http://127.0.0.1:${port}`, { method: "POST", ...init }).then((response) => response.text());
  expect(await send({ body: "letters" })).toBe("1");
  const parts = new Blob(["letters"]).stream();
  await expect(send({ body: parts, duplex: "half" } as RequestInit)).rejects.toThrow();
  server.close();
});
