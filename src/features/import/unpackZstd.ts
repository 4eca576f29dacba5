import { Decompress } from "fzstd";

type Bytes = Uint8Array<ArrayBuffer>;

/** For a stream that was packed with zstd: `stream.pipeThrough(unpackZstd())`. */
export function unpackZstd(): TransformStream<Bytes, Bytes> {
  let output: TransformStreamDefaultController<Bytes>;
  const decompress = new Decompress((chunk) => {
    if (chunk.length > 0) output.enqueue(chunk as Bytes);
  });
  return new TransformStream({
    start(controller) {
      output = controller;
    },
    transform: (chunk) => decompress.push(chunk),
    flush: () => decompress.push(new Uint8Array(), true),
  });
}
