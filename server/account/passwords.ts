import { randomBytes, timingSafeEqual } from "node:crypto";
import { once } from "node:events";
import { availableParallelism, totalmem } from "node:os";
import { Worker } from "node:worker_threads";
import { Turns } from "../turns/Turns";
import { whoAsks } from "../turns/whoAsks";

const keyLength = 32;
const blockSize = 8;
/** By cost: a higher one takes more memory. */
const turnsByCost = new Map<number, Turns>();
const idle: Worker[] = [];

/** In bytes, while a password is looked at. */
const memoryOf = (cost: number) => 128 * blockSize * 2 ** cost;

/** Leaves most of the memory to everybody else, and a core where there are more than two. */
function mostAtOnce(cost: number): number {
  const memory = Math.min(totalmem(), process.constrainedMemory() || Number.POSITIVE_INFINITY);
  const cores = Math.max(2, availableParallelism() - 1);
  return Math.max(1, Math.min(cores, Math.floor(memory / 4 / memoryOf(cost))));
}

function startWorker(): Worker {
  // The build puts it beside the server under the same name.
  const worker = new Worker(new URL("./passwordWorker.js", import.meta.url));
  // Whoever waits for a password hears of it. Nobody else needs to.
  worker.on("error", () => {});
  worker.unref();
  return worker;
}

function derive(password: string, salt: Buffer, cost: number): Promise<Buffer> {
  const turns = turnsByCost.get(cost) ?? new Turns(mostAtOnce(cost));
  turnsByCost.set(cost, turns);
  return turns.take(whoAsks(), async () => {
    const worker = idle.pop() ?? startWorker();
    const options = { N: 2 ** cost, r: blockSize, maxmem: 2 * memoryOf(cost) };
    // Keyboards write the same letter in different ways.
    worker.postMessage({ password: password.normalize("NFC"), salt, keyLength, options });
    // One that fails ends with that, and is not used again.
    const [key] = await once(worker, "message");
    idle.push(worker);
    return Buffer.from(key);
  });
}

/** Carries its own cost, so that it can be raised later. */
export async function hashPassword(password: string, cost: number): Promise<string> {
  const salt = randomBytes(16);
  const key = await derive(password, salt, cost);
  return ["scrypt", cost, salt.toString("base64"), key.toString("base64")].join("$");
}

export async function isPassword(password: string, hash: string): Promise<boolean> {
  const [, cost, salt = "", key = ""] = hash.split("$");
  const given = await derive(password, Buffer.from(salt, "base64"), Number(cost));
  return timingSafeEqual(given, Buffer.from(key, "base64"));
}
