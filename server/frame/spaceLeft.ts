import { statfs } from "node:fs/promises";
import { apiCodes } from "../../src/core/net/contract/endpoint";
import { Refusal } from "./Refusal";

/** What is left on the disk, in bytes. A folder that is not there yet has no trouble. */
export const spaceLeft = (folder: string): Promise<number> =>
  statfs(folder).then(
    ({ bavail, bsize }) => bavail * bsize,
    () => Number.POSITIVE_INFINITY,
  );

/** On the disk, for what learners do. What strangers send could fill it. */
export const leastSpace = 1024 * 1024 * 1024;

/** Before a file is taken. */
export async function checkSpace(folder: string): Promise<void> {
  if ((await spaceLeft(folder)) >= leastSpace) return;
  const text = {
    zh: "服务器空间不足，暂时无法接收文件",
    en: "The server has no room for files at the moment",
  };
  throw new Refusal(apiCodes.notReady, text, { status: 503 });
}
