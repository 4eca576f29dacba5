import { expect, it } from "vitest";
import { currentCaller, runAsCaller } from "../queue/currentCaller";
import { streamPieces } from "./streamPieces";

it("counts each read for the caller who requested the file", async () => {
  const callers: unknown[] = [];
  const anna = { network: "school", caller: "anna" };
  const body = runAsCaller(anna, () =>
    streamPieces(2, async () => {
      callers.push(currentCaller());
      return new Uint8Array(1);
    }),
  );
  await new Response(body).arrayBuffer();
  expect(callers).toEqual([anna, anna]);
});
