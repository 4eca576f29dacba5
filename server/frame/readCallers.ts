import type { IncomingMessage } from "node:http";
import { getConnInfo } from "@hono/node-server/conninfo";
import type { Settings } from "../settings/settings";
import type { CallerReader, SignedIn } from "./Api";
import { networkOf } from "./networkOf";
import { operatorHeader } from "./operator";
import { loginExpired } from "./Refusal";
import { serverLog } from "./serverLog";

interface Tokens {
  read(token: string): Promise<SignedIn | undefined>;
  isOpen(login: SignedIn): Promise<boolean>;
}

interface Callers extends CallerReader {
  addressOfChannel(request: IncomingMessage): string;
}

/** Tells who asks: by the token of their login, and by their network, also behind a proxy. */
export function readCallers({ trustsProxy }: Settings, tokens: Tokens): Callers {
  let hasSpokenOfProxy = false;
  const sayOfProxy = (text: string) => {
    if (!hasSpokenOfProxy) serverLog.info(text);
    hasSpokenOfProxy = true;
  };
  const addressOf = (forwarded: string | undefined, remote: string | undefined) => {
    // The proxy adds its own caller at the end; what stands before it anybody may have written.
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
    isOpen: (login) => tokens.isOpen(login),
    addressOf(context) {
      const forwarded = context.req.header("x-forwarded-for");
      if (forwarded && !trustsProxy) {
        sayOfProxy(
          "Requests come through a proxy. Without TRUST_PROXY=1, all learners share the limits of one.",
        );
      } else if (!forwarded && trustsProxy && !context.req.header(operatorHeader)) {
        sayOfProxy(
          "TRUST_PROXY=1 says that there is a proxy, but a request came without X-Forwarded-For. Unless the proxy sends it, all learners share the limits of one.",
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
