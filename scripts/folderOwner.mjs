import { execFileSync } from "node:child_process";
import { accessSync, constants, existsSync, statSync } from "node:fs";
import { userInfo } from "node:os";

const nameOf = (id) => {
  try {
    return execFileSync("id", ["-nu", String(id)], { encoding: "utf8" }).trim();
  } catch {
    return `user ${id}`;
  }
};

/**
 * Returns a sentence about the folder's owner if the current user lacks permissions, otherwise `undefined`.
 */
export function foreignFolder(folder, need = constants.R_OK | constants.W_OK | constants.X_OK) {
  if (!existsSync(folder)) return undefined;
  try {
    accessSync(folder, need);
  } catch {
    return `The folder "${folder}" belongs to ${nameOf(statSync(folder).uid)}, and you are ${userInfo().username}.`;
  }
}
