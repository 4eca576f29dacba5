import { errors, jwtVerify, SignJWT } from "jose";
import type { SignedIn } from "../core/Api";
import type { ServerContext } from "../core/ServerFeature";
import type { AccountTables } from "./tables";

const maxCached = 10_000;

/** Issues and verifies access tokens (JWT). For both, the database is only queried once, for the secret. */
export class AccessTokens {
  private secret: CryptoKey | undefined;
  /** Phones reuse a token for a while. Verifying it each time would take most of a small request's time. */
  private readonly cached = new Map<string, SignedIn & { endsAt: number }>();

  constructor(private readonly context: ServerContext<AccountTables>) {}

  async issue({ accountId, loginId }: SignedIn): Promise<string> {
    const { now, settings } = this.context;
    const issuedAt = Math.floor(now() / 1000);
    return new SignJWT({ uid: accountId, login: loginId })
      .setProtectedHeader({ alg: "HS256", typ: "JWT" })
      .setIssuedAt(issuedAt)
      .setExpirationTime(issuedAt + settings.accessTokenSeconds)
      .sign(await this.readSecret());
  }

  /** Returns `undefined` if the token has expired or is forged. */
  async read(token: string): Promise<SignedIn | undefined> {
    const cached = this.cached.get(token);
    if (cached && this.context.now() < cached.endsAt) return cached;
    const secret = await this.readSecret();
    try {
      const { payload } = await jwtVerify(token, secret, {
        algorithms: ["HS256"],
        currentDate: new Date(this.context.now()),
      });
      const login = { accountId: payload.uid as number, loginId: payload.login as number };
      if (this.cached.size >= maxCached) this.cached.clear();
      this.cached.set(token, { ...login, endsAt: payload.exp! * 1000 });
      return login;
    } catch (error) {
      if (error instanceof errors.JOSEError) return undefined;
      throw error;
    }
  }

  /** Whether the phone is still signed in. Its access token stays valid for a while after it signed out. */
  async isSignedIn({ loginId }: Pick<SignedIn, "loginId">): Promise<boolean> {
    const login = await this.context.database
      .selectFrom("logins")
      .select("id")
      .where("id", "=", loginId)
      .executeTakeFirst();
    return login !== undefined;
  }

  private async readSecret(): Promise<CryptoKey> {
    if (!this.secret) {
      const row = await this.context.database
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
