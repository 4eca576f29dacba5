import { TurnsByNetwork } from "../turns/TurnsByNetwork";
import { whoAsks, workFor } from "../turns/whoAsks";

/** A class that takes a large deck at the same time must not hold up the database for the rest of its school. */
const turns = new TurnsByNetwork(2);

/**
 * A body that is read piece by piece, as the caller takes it: many slow ones need little memory. Where pieces run out
 * before the promised size, the connection breaks, and nobody takes the rest for the whole.
 */
export function streamPieces(
  size: number,
  read: (piece: { readonly number: number; readonly from: number }) => Promise<Uint8Array | undefined>,
): ReadableStream<Uint8Array> {
  // Whoever sends the body asks for each piece, long after the handler has ended. It is still the caller's turn that it takes.
  const who = whoAsks();
  const readInTurn = (piece: Parameters<typeof read>[0]) =>
    turns.take(who, () => workFor(who, () => read(piece)));
  let [number, from] = [0, 0];
  return new ReadableStream(
    {
      async pull(controller) {
        const piece = from < size ? await readInTurn({ number, from }) : undefined;
        if (piece?.length) {
          number += 1;
          from += piece.length;
          controller.enqueue(piece);
        } else if (from < size) controller.error(new Error("A file has gone while it was sent"));
        else controller.close();
      },
    },
    { highWaterMark: 0 },
  );
}
