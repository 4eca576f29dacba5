/*
 * Checks that ids beyond 2^53 round just as JSON.parse rounds them.
 */
import { expect, it } from "vitest";
import { ProtobufMessage } from "./ProtobufMessage";

it.each(["-2101513212719477699", "5389865165467232130", "7"])("reads the id %s as JSON does", (id) => {
  const bytes = [9 * 8];
  // Negative ids wrap to unsigned 64 bits, so their varint takes ten bytes.
  let rest = BigInt.asUintN(64, BigInt(id));
  for (; rest > 127n; rest >>= 7n) bytes.push(Number(rest & 127n) + 128);
  bytes.push(Number(rest));
  expect(new ProtobufMessage(Uint8Array.from(bytes)).id(9)).toBe(JSON.parse(id));
});
