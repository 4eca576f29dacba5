import { expect, it } from "vitest";
import { whoAsks, workFor } from "../queue/currentCaller";
import { streamPieces } from "./streamPieces";

it("counts each read for the caller who requested the file", async () => {
  const callers: unknown[] = [];
  const anna = { network: "school", caller: "anna" };
  const body = workFor(anna, () =>
    streamPieces(2, async () => {
      callers.push(whoAsks());
      return new Uint8Array(1);
    }),
  );
  await new Response(body).arrayBuffer();
  expect(callers).toEqual([anna, anna]);
});
