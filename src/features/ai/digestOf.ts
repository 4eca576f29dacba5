import { sha1 } from "@noble/hashes/legacy.js";
import { bytesToHex, utf8ToBytes } from "@noble/hashes/utils.js";

/** By which it is known whether the same is asked again. */
export const digestOf = (asked: unknown): string => bytesToHex(sha1(utf8ToBytes(JSON.stringify(asked))));
