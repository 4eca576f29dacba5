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

/** Returns a sentence about the path's owner if the current user lacks permissions, otherwise `undefined`. */
export function describeForeignOwner(path, need = constants.R_OK | constants.W_OK | constants.X_OK) {
  if (!existsSync(path)) return undefined;
  try {
    accessSync(path, need);
  } catch {
    return `"${path}" belongs to ${nameOf(statSync(path).uid)}, and you are ${userInfo().username}.`;
  }
}
