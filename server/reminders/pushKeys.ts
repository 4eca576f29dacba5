import { createECDH, createHash } from "node:crypto";
import { readSecret } from "../settings/secrets";

export interface PushKeys {
  readonly publicKey: string;
  readonly privateKey: string;
}

/** By these, push services know that whoever sends is the server that a phone has agreed to. */
export function readPushKeys(dataFolder: string): PushKeys {
  const secret = createHash("sha256").update(readSecret(dataFolder, "push")).digest();
  const pair = createECDH("prime256v1");
  pair.setPrivateKey(secret);
  return { publicKey: pair.getPublicKey("base64url"), privateKey: secret.toString("base64url") };
}
