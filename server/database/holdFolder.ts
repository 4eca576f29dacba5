import { rmSync } from "node:fs";
import { connect, createServer } from "node:net";
import { join, relative } from "node:path";

/**
 * Two servers on the files of one embedded database would destroy them. The holder listens on a socket in the folder;
 * one that a killed process left behind answers nobody and is taken over.
 */
export async function holdFolder(folder: string): Promise<void> {
  // The system allows only short names for sockets.
  const socket =
    process.platform === "win32"
      ? `\\\\.\\pipe\\${folder.replace(/[^\w]+/g, "-")}`
      : relative(process.cwd(), join(folder, "in-use"));
  if (await isAnswered(socket)) {
    throw new Error(`Another server already uses the database in ${folder}`);
  }
  if (process.platform !== "win32") rmSync(socket, { force: true });
  await new Promise<void>((resolve, reject) => {
    const holder = createServer((connection) => connection.destroy());
    holder.once("error", reject);
    holder.listen(socket, resolve);
    holder.unref();
  });
}

function isAnswered(socket: string): Promise<boolean> {
  return new Promise((resolve) => {
    const connection = connect(socket);
    connection.once("connect", () => {
      connection.destroy();
      resolve(true);
    });
    connection.once("error", () => resolve(false));
  });
}
