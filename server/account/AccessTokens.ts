import { errors, jwtVerify, SignJWT } from "jose";
import type { SignedIn } from "../frame/Api";
import type { Ground } from "../frame/Subject";
import type { AccountTables } from "./tables";

/** Short-lived proofs of a login. To check one takes no look into the database, except the first time. */
export class AccessTokens {
  private secret: Uint8Array | undefined;

  constructor(private readonly ground: Ground<AccountTables>) {}

  async issue({ accountId, loginId }: SignedIn): Promise<string> {
    const { now, settings } = this.ground;
    const issuedAt = Math.floor(now() / 1000);
    return new SignJWT({ uid: accountId, login: loginId })
      .setProtectedHeader({ alg: "HS256", typ: "JWT" })
      .setIssuedAt(issuedAt)
      .setExpirationTime(issuedAt + settings.accessTokenSeconds)
      .sign(await this.readSecret());
  }

  /** Nothing if the token has expired or is none of ours. */
  async read(token: string): Promise<SignedIn | undefined> {
    const secret = await this.readSecret();
    try {
      const { payload } = await jwtVerify(token, secret, {
        algorithms: ["HS256"],
        currentDate: new Date(this.ground.now()),
      });
      return { accountId: payload.uid as number, loginId: payload.login as number };
    } catch (error) {
      if (error instanceof errors.JOSEError) return undefined;
      throw error;
    }
  }

  private async readSecret(): Promise<Uint8Array> {
    if (!this.secret) {
      const row = await this.ground.database
        .selectFrom("token_secret")
        .select("secret")
        .executeTakeFirstOrThrow();
      this.secret = new TextEncoder().encode(row.secret);
    }
    return this.secret;
  }
}
