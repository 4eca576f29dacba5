import { currentCaller, runAsCaller } from "../queue/currentCaller";
import { FairQueuePerNetwork } from "../queue/FairQueuePerNetwork";

/** Two reads at once per network: a class that downloads a deck must not block the database for its school. */
const readQueues = new FairQueuePerNetwork(2);

/**
 * Returns a body that is read in chunks, as fast as the client receives them, so many slow downloads need
 * little memory. If the chunks end before `size`, the connection breaks: the client must not take a part for
 * the whole file.
 */
export function streamPieces(
  size: number,
  read: (piece: { readonly number: number; readonly from: number }) => Promise<Uint8Array | undefined>,
): ReadableStream<Uint8Array> {
  // The HTTP server requests the chunks after the handler has returned, outside of the request context.
  const caller = currentCaller();
  const readInQueue = (piece: Parameters<typeof read>[0]) =>
    readQueues.run(caller, () => runAsCaller(caller, () => read(piece)));
  let [number, from] = [0, 0];
  return new ReadableStream(
    {
      async pull(controller) {
        const piece = from < size ? await readInQueue({ number, from }) : undefined;
        if (piece?.length) {
          number += 1;
          from += piece.length;
          controller.enqueue(piece);
        } else if (from < size) controller.error(new Error("The file was deleted while it was sent"));
        else controller.close();
      },
    },
    { highWaterMark: 0 },
  );
}
