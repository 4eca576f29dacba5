import { type JsonMap, jsonMap } from "../../text/JsonCodec";

const decoder = new TextDecoder("utf-8", { fatal: true });

/** Encodes settings for a BLOB column: a JSON object in UTF-8. */
export function jsonBlob(object: object): Uint8Array {
  return new TextEncoder().encode(JSON.stringify(object));
}

/** An empty blob is read as `{}`. Throws if the JSON is not an object. */
export function readJsonBlob(blob: Uint8Array): JsonMap {
  if (blob.length === 0) return {};
  return jsonMap.read(JSON.parse(decoder.decode(blob)));
}
