import { expect, it } from "vitest";
import { whoAsks, workFor } from "../turns/whoAsks";
import { streamPieces } from "./streamPieces";

it("reads each piece in the turn of whoever asked for the file, not of whoever sends it", async () => {
  const turns: unknown[] = [];
  const anna = { network: "school", caller: "anna" };
  const body = workFor(anna, () =>
    streamPieces(2, async () => {
      turns.push(whoAsks());
      return new Uint8Array(1);
    }),
  );
  await new Response(body).arrayBuffer();
  expect(turns).toEqual([anna, anna]);
});
