import { createECDH, createHash } from "node:crypto";
import { readSecret } from "../settings/secrets";

export interface PushKeys {
  readonly publicKey: string;
  readonly privateKey: string;
}

/** VAPID keys: they show push services that a message is from the server that the phone subscribed to. */
export function readPushKeys(dataFolder: string): PushKeys {
  const secret = createHash("sha256").update(readSecret(dataFolder, "push")).digest();
  const pair = createECDH("prime256v1");
  pair.setPrivateKey(secret);
  return { publicKey: pair.getPublicKey("base64url"), privateKey: secret.toString("base64url") };
}
