import { type JsonMap, jsonMap } from "../../text/JsonForm";

const decoder = new TextDecoder("utf-8", { fatal: true });

/** Settings stand in BLOB columns as the UTF-8 bytes of a JSON object. */
export function jsonBlob(object: object): Uint8Array {
  return new TextEncoder().encode(JSON.stringify(object));
}

/** An empty blob is an object without members; anything but an object fails. */
export function readJsonBlob(blob: Uint8Array): JsonMap {
  if (blob.length === 0) return {};
  return jsonMap.read(JSON.parse(decoder.decode(blob)));
}
