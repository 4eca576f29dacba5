import type { IncomingMessage } from "node:http";
import { getConnInfo } from "@hono/node-server/conninfo";
import type { Settings } from "../settings/settings";
import type { Authenticator, SignedIn } from "./Api";
import { networkOf } from "./networkOf";
import { operatorHeader } from "./operator";
import { loginExpired } from "./Refusal";
import { serverLog } from "./serverLog";

interface Tokens {
  read(token: string): Promise<SignedIn | undefined>;
  isSignedIn(login: SignedIn): Promise<boolean>;
}

interface ServerAuthenticator extends Authenticator {
  addressOfChannel(request: IncomingMessage): string;
}

/** Identifies callers by access token and network address, also behind a reverse proxy. */
export function createAuthenticator({ trustsProxy }: Settings, tokens: Tokens): ServerAuthenticator {
  let hasWarned = false;
  const warnOnce = (text: string) => {
    if (!hasWarned) serverLog.info(text);
    hasWarned = true;
  };
  const addressOf = (forwarded: string | undefined, remote: string | undefined) => {
    // The proxy appends the address of its client. What precedes it comes from the client and can be forged.
    if (forwarded && trustsProxy) return networkOf(forwarded.split(",").at(-1)!.trim());
    return networkOf(remote ?? "");
  };
  return {
    async loginOf(context) {
      const token = context.req.header("authorization")?.match(/^Bearer (.+)$/)?.[1];
      if (!token) return undefined;
      const login = await tokens.read(token);
      if (!login) throw loginExpired();
      return login;
    },
    isSignedIn: (login) => tokens.isSignedIn(login),
    addressOf(context) {
      const forwarded = context.req.header("x-forwarded-for");
      if (forwarded && !trustsProxy) {
        warnOnce(
          "Requests come through a proxy, but TRUST_PROXY=1 is not set. Without it, all learners share the limits of one network.",
        );
      } else if (!forwarded && trustsProxy && !context.req.header(operatorHeader)) {
        warnOnce(
          "TRUST_PROXY=1 is set, but a request came without the header X-Forwarded-For. Unless the proxy sends it, all learners share the limits of one network.",
        );
      }
      return addressOf(forwarded, context.env?.incoming && getConnInfo(context).remote.address);
    },
    addressOfChannel({ headers, socket }) {
      const forwarded = headers["x-forwarded-for"];
      return addressOf(forwarded && String(forwarded), socket.remoteAddress);
    },
  };
}
