import { statfs } from "node:fs/promises";
import { apiCodes } from "../../src/core/net/contract/endpoint";
import { Refusal } from "./Refusal";

/** Free disk space in bytes. Infinite for a folder that does not exist yet. */
export const freeDiskSpace = (folder: string): Promise<number> =>
  statfs(folder).then(
    ({ bavail, bsize }) => bavail * bsize,
    () => Number.POSITIVE_INFINITY,
  );

/** In bytes. Uploads must leave this much free, or they could fill the disk and stop the database. */
export const minDiskSpace = 1024 * 1024 * 1024;

/** Call it before an upload is stored. Throws if the disk is almost full. */
export async function checkDiskSpace(folder: string): Promise<void> {
  if ((await freeDiskSpace(folder)) >= minDiskSpace) return;
  const text = {
    zh: "服务器空间不足，暂时无法接收文件",
    en: "The server is out of storage and can't take files right now",
  };
  throw new Refusal(apiCodes.notReady, text, { status: 503 });
}
