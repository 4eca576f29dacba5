import { Refusal } from "../../../core/db/engine/DatabaseError";
import { type JsonMap, jsonMap } from "../../../core/text/JsonCodec";
import { joinBytes } from "../../../core/text/joinBytes";
import { texts } from "./texts";

/**
 * The app's own container: a magic word, blocks of tag, length and value, and 36 unused bytes. One block has
 * the deck's name, another one a whole .apkg package.
 */

const magic = "VPACK001";
const tags = [1, 2, 3, 4, 5, 6, 7];
const headerTag = 1;
const contentTag = 6;
const blockStart = 5;
const unusedEnd = 36;

export interface VPackContainer {
  /** The deck's name, as shown to the learner. */
  readonly name?: string;
  readonly cardCount?: number;
  readonly apkg: Blob;
}

export async function isVPack(file: Blob): Promise<boolean> {
  return (await file.slice(0, magic.length).text()) === magic;
}

export async function readVPackContainer(file: Blob): Promise<VPackContainer> {
  const end = file.size - unusedEnd;
  if (end < magic.length || !(await isVPack(file))) throw new Refusal(texts.vpackHeader);
  const blocks = new Map<number, Blob>();
  for (let at = magic.length; at + blockStart <= end; ) {
    const head = new DataView(await file.slice(at, at + blockStart).arrayBuffer());
    const start = at + blockStart;
    at = start + head.getUint32(1);
    if (at > end) throw new Refusal(texts.vpackLength);
    blocks.set(head.getUint8(0), file.slice(start, at));
  }
  for (const tag of tags) if (!blocks.has(tag)) throw new Refusal(texts.vpackBlock(tag));
  const header = await readJson(blocks.get(headerTag)!);
  const content = await readJson(blocks.get(contentTag)!);
  if (!content.apkg_data) throw new Refusal(texts.vpackEmpty);
  const propertyOf = (key: string) => header[key] ?? content[key];
  return {
    name: propertyOf("name") === undefined ? undefined : String(propertyOf("name")),
    cardCount: Number(propertyOf("card_count") ?? 0),
    apkg: new Blob(decodeBase64(String(content.apkg_data))),
  };
}

async function readJson(block: Blob): Promise<JsonMap> {
  try {
    return jsonMap.read(JSON.parse(await block.text()));
  } catch {
    throw new Refusal(texts.notAPackage);
  }
}

/** Decodes in pieces, because a package may exceed the browser's limit for one text. */
function decodeBase64(text: string): Uint8Array<ArrayBuffer>[] {
  const pieces = [];
  const length = 4 * 1024 * 1024;
  for (let at = 0; at < text.length; at += length) {
    const binary = atob(text.slice(at, at + length));
    const piece = new Uint8Array(binary.length);
    for (let index = 0; index < binary.length; index += 1) piece[index] = binary.charCodeAt(index);
    pieces.push(piece);
  }
  return pieces;
}

export function writeVPackContainer({
  apkg,
  name,
  cardCount,
}: {
  apkg: Uint8Array;
  name?: string;
  cardCount?: number;
}): Uint8Array<ArrayBuffer> {
  const header = { name, card_count: cardCount };
  const values: Record<number, object> = {
    [headerTag]: header,
    [contentTag]: { apkg_data: encodeBase64(apkg), ...header },
  };
  const blocks = tags.flatMap((tag) => {
    const value = new TextEncoder().encode(values[tag] ? JSON.stringify(values[tag]) : "");
    const head = new DataView(new ArrayBuffer(blockStart));
    head.setUint8(0, tag);
    head.setUint32(1, value.length);
    return [new Uint8Array(head.buffer), value];
  });
  return joinBytes([new TextEncoder().encode(magic), ...blocks, new Uint8Array(unusedEnd)]);
}

function encodeBase64(bytes: Uint8Array): string {
  let text = "";
  const length = 3 * 8192;
  for (let at = 0; at < bytes.length; at += length)
    text += btoa(String.fromCharCode(...bytes.subarray(at, at + length)));
  return text;
}
