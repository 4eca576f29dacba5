import { randomBytes, type ScryptOptions, scrypt, timingSafeEqual } from "node:crypto";
import { Turns } from "../turns/Turns";
import { whoAsks } from "../turns/whoAsks";

const keyLength = 32;
/** Each keeps one of the four threads that also read files and sign logins. */
const turns = new Turns(2);

function derive(password: string, salt: Buffer, cost: number): Promise<Buffer> {
  const [N, r] = [2 ** cost, 8];
  const options: ScryptOptions = { N, r, maxmem: 256 * N * r };
  const work = () =>
    new Promise<Buffer>((resolve, reject) =>
      // Keyboards write the same letter in different ways.
      scrypt(password.normalize("NFC"), salt, keyLength, options, (error, key) =>
        error ? reject(error) : resolve(key),
      ),
    );
  return turns.take(whoAsks(), work);
}

/** Carries its own cost, so that it can be raised later. */
export async function hashPassword(password: string, cost: number): Promise<string> {
  const salt = randomBytes(16);
  const key = await derive(password, salt, cost);
  return ["scrypt", cost, salt.toString("base64"), key.toString("base64")].join("$");
}

export async function isPassword(password: string, hash: string): Promise<boolean> {
  const [, cost, salt = "", key = ""] = hash.split("$");
  const given = await derive(password, Buffer.from(salt, "base64"), Number(cost));
  return timingSafeEqual(given, Buffer.from(key, "base64"));
}
