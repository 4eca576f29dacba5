import { scryptSync } from "node:crypto";
import { parentPort } from "node:worker_threads";

/** Runs as it stands, in a thread of its own: Node's own threads also read files and sign logins. */
parentPort.on("message", ({ password, salt, keyLength, options }) => {
  parentPort.postMessage(scryptSync(password, salt, keyLength, options));
});
