import { Turns } from "../turns/Turns";
import { whoAsks } from "../turns/whoAsks";

/** Somebody with a thousand open downloads must not hold up the database for all others. */
const turns = new Turns(2);

/**
 * A body that is read piece by piece, as the caller takes it: many slow ones need little memory. Where pieces run out
 * before the promised size, the connection breaks, and nobody takes the rest for the whole.
 */
export function streamPieces(
  size: number,
  read: (piece: { readonly number: number; readonly from: number }) => Promise<Uint8Array | undefined>,
): ReadableStream<Uint8Array> {
  const caller = whoAsks();
  let [number, from] = [0, 0];
  return new ReadableStream(
    {
      async pull(controller) {
        const piece = from < size ? await turns.take(caller, () => read({ number, from })) : undefined;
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
