import { randomBytes, timingSafeEqual } from "node:crypto";
import { once } from "node:events";
import { availableParallelism, totalmem } from "node:os";
import { Worker } from "node:worker_threads";
import { currentCaller } from "../queue/currentCaller";
import { FairQueue } from "../queue/FairQueue";

const keyLength = 32;
const blockSize = 8;
/** One queue for each cost: a higher one needs more memory, so fewer passwords are hashed at once. */
const queues = new Map<number, FairQueue>();
const idle: Worker[] = [];

/** The bytes of memory that `scrypt` needs for one password. */
const memoryOf = (cost: number) => 128 * blockSize * 2 ** cost;

/** Uses up to a quarter of the memory, and leaves a core free if there are more than two. */
function maxAtOnce(cost: number): number {
  const memory = Math.min(totalmem(), process.constrainedMemory() || Number.POSITIVE_INFINITY);
  const cores = Math.max(2, availableParallelism() - 1);
  return Math.max(1, Math.min(cores, Math.floor(memory / 4 / memoryOf(cost))));
}

function startWorker(): Worker {
  // The build copies the file next to the server, with the same name.
  const worker = new Worker(new URL("./passwordWorker.js", import.meta.url));
  // `once` in `derive` passes the error on. Without this listener, it would also end the process.
  worker.on("error", () => {});
  worker.unref();
  return worker;
}

function derive(password: string, salt: Buffer, cost: number): Promise<Buffer> {
  const queue = queues.get(cost) ?? new FairQueue(maxAtOnce(cost));
  queues.set(cost, queue);
  return queue.run(currentCaller(), async () => {
    const worker = idle.pop() ?? startWorker();
    const options = { N: 2 ** cost, r: blockSize, maxmem: 2 * memoryOf(cost) };
    // Keyboards write the same letter in different Unicode forms.
    worker.postMessage({ password: password.normalize("NFC"), salt, keyLength, options });
    // A worker that fails has ended, and does not become idle again.
    const [key] = await once(worker, "message");
    idle.push(worker);
    return Buffer.from(key);
  });
}

/** The hash contains its cost, so that the cost can be raised later. */
export async function hashPassword(password: string, cost: number): Promise<string> {
  const salt = randomBytes(16);
  const key = await derive(password, salt, cost);
  return ["scrypt", cost, salt.toString("base64"), key.toString("base64")].join("$");
}

export async function isPassword(password: string, hash: string): Promise<boolean> {
  const [, cost, salt = "", key = ""] = hash.split("$");
  const derivedKey = await derive(password, Buffer.from(salt, "base64"), Number(cost));
  return timingSafeEqual(derivedKey, Buffer.from(key, "base64"));
}
