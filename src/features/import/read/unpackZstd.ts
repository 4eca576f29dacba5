import { Decompress } from "fzstd";
import { Refusal } from "../../../core/db/engine/DatabaseError";
import { joinBytes } from "../../../core/text/joinBytes";
import { texts } from "./texts";

type Bytes = Uint8Array<ArrayBuffer>;

/** In bytes: the longest header of a frame, and the start of the first block. */
const headLength = 18;

/**
 * Unpacks a zstd stream: `stream.pipeThrough(unpackZstd(limit))`. A few bytes can become gigabytes, so the
 * limit is checked while unpacking.
 */
export function unpackZstd(limit: number): TransformStream<Bytes, Bytes> {
  let output: TransformStreamDefaultController<Bytes>;
  let length = 0;
  let head: Bytes | undefined = new Uint8Array();
  const decompress = new Decompress((chunk) => {
    length += chunk.length;
    if (length > limit) throw new Refusal(texts.outOfProportion);
    if (chunk.length > 0) output.enqueue(chunk as Bytes);
  });
  return new TransformStream({
    start(controller) {
      output = controller;
    },
    transform(chunk) {
      if (!head) return decompress.push(chunk);
      head = joinBytes([head, chunk]);
      if (head.length < headLength) return;
      if (windowOf(head) > limit) throw new Refusal(texts.outOfProportion);
      decompress.push(head);
      head = undefined;
    },
    flush: () => decompress.push(head ?? new Uint8Array(), true),
  });
}

/**
 * Returns how much of its output a decoder must keep in memory, according to the frame's header. The decoder
 * allocates that at once.
 */
function windowOf(head: Bytes): number {
  const isZstd = [0x28, 0xb5, 0x2f, 0xfd].every((byte, index) => head[index] === byte);
  if (!isZstd) return 0;
  const flags = head[4]!;
  const isWhole = (flags & 0x20) !== 0;
  if (!isWhole) {
    const base = 2 ** (10 + (head[5]! >> 3));
    return base + (base / 8) * (head[5]! & 7);
  }
  const size = new DataView(head.buffer, head.byteOffset + 5 + [0, 1, 2, 4][flags & 3]!);
  const sizes = [size.getUint8(0), size.getUint16(0, true) + 256, size.getUint32(0, true)];
  return sizes[flags >> 6] ?? Number(size.getBigUint64(0, true));
}
