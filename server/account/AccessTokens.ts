import { errors, jwtVerify, SignJWT } from "jose";
import type { SignedIn } from "../frame/Api";
import type { Ground } from "../frame/Subject";
import type { AccountTables } from "./tables";

const mostKnown = 10_000;

/** Short-lived proofs of a login. To check one takes no look into the database, except the first time. */
export class AccessTokens {
  private secret: CryptoKey | undefined;
  /** A phone asks with the same one for a while, and checking it would be the larger part of a small request. */
  private readonly known = new Map<string, SignedIn & { endsAt: number }>();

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
    const known = this.known.get(token);
    if (known && this.ground.now() < known.endsAt) return known;
    const secret = await this.readSecret();
    try {
      const { payload } = await jwtVerify(token, secret, {
        algorithms: ["HS256"],
        currentDate: new Date(this.ground.now()),
      });
      const login = { accountId: payload.uid as number, loginId: payload.login as number };
      if (this.known.size >= mostKnown) this.known.clear();
      this.known.set(token, { ...login, endsAt: payload.exp! * 1000 });
      return login;
    } catch (error) {
      if (error instanceof errors.JOSEError) return undefined;
      throw error;
    }
  }

  /** Whether the phone is still signed in. Its token outlives that for a while. */
  async isOpen({ loginId }: Pick<SignedIn, "loginId">): Promise<boolean> {
    const login = await this.ground.database
      .selectFrom("logins")
      .select("id")
      .where("id", "=", loginId)
      .executeTakeFirst();
    return login !== undefined;
  }

  private async readSecret(): Promise<CryptoKey> {
    if (!this.secret) {
      const row = await this.ground.database
        .selectFrom("token_secret")
        .select("secret")
        .executeTakeFirstOrThrow();
      const bytes = new TextEncoder().encode(row.secret);
      const use = { name: "HMAC", hash: "SHA-256" };
      this.secret = await crypto.subtle.importKey("raw", bytes, use, false, ["sign", "verify"]);
    }
    return this.secret;
  }
}
