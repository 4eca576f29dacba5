import { rmSync } from "node:fs";
import { connect, createServer } from "node:net";
import { join, relative } from "node:path";

/**
 * Locks the data folder: a second server would corrupt the embedded database. The lock is a listening socket,
 * so a killed process cannot leave it locked.
 */
export async function lockFolder(folder: string): Promise<void> {
  // A relative path, since the system limits the length of a socket's path to about 100 bytes.
  const socket =
    process.platform === "win32"
      ? `\\\\.\\pipe\\${folder.replace(/[^\w]+/g, "-")}`
      : relative(process.cwd(), join(folder, "in-use"));
  if (await isListening(socket)) {
    throw new Error(`Another server already uses the database in ${folder}`);
  }
  if (process.platform !== "win32") rmSync(socket, { force: true });
  await new Promise<void>((resolve, reject) => {
    const lock = createServer((connection) => connection.destroy());
    lock.once("error", reject);
    lock.listen(socket, resolve);
    lock.unref();
  });
}

function isListening(socket: string): Promise<boolean> {
  return new Promise((resolve) => {
    const connection = connect(socket);
    connection.once("connect", () => {
      connection.destroy();
      resolve(true);
    });
    connection.once("error", () => resolve(false));
  });
}
