import { scryptSync } from "node:crypto";
import { parentPort } from "node:worker_threads";

/**
 * Hashes passwords in a thread of its own. Node's thread pool would be busy with them, and file reads and
 * token signatures would have to wait. The server loads this file as it is, so it is plain JavaScript.
 */
parentPort.on("message", ({ password, salt, keyLength, options }) => {
  parentPort.postMessage(scryptSync(password, salt, keyLength, options));
});
