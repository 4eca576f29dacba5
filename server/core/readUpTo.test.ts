import { expect, it } from "vitest";
import { readUpTo } from "./readUpTo";

it("stops reading a response that never ends", async () => {
  let chunksSent = 0;
  const endless = new ReadableStream({
    pull(controller) {
      chunksSent += 1;
      controller.enqueue(new Uint8Array(1000));
    },
  });
  await expect(readUpTo(5000, new Response(endless))).rejects.toThrow("5000");
  expect(chunksSent).toBeLessThan(10);
  expect(await readUpTo(5, new Response("hello"))).toEqual(new Uint8Array(Buffer.from("hello")));
});
