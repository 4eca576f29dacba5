import { sql } from "kysely";
import type { Caller } from "../frame/Api";
import type { Owned } from "./tables";

interface Reader {
  caller: Pick<Caller, "accountId">;
  anonymousId: string | undefined;
}

/** Whose a new thing is. What was written while signed in belongs to the account alone. */
export function ownerOf({ caller, anonymousId }: Reader): Owned {
  return caller.accountId
    ? { account_id: caller.accountId, anonymous_id: null }
    : { account_id: null, anonymous_id: anonymousId ?? null };
}

/** What somebody may see: the things of their account, and those of this phone where nobody was signed in. */
export const isOwn = ({ caller, anonymousId }: Reader) =>
  sql<boolean>`(account_id = ${caller.accountId ?? null} OR anonymous_id = ${anonymousId ?? null})`;

/** Under this name it is kept what became of a message that others read too. */
export const readerName = ({ accountId, anonymousId }: { accountId?: number; anonymousId?: string }) =>
  accountId ? `account ${accountId}` : `phone ${anonymousId ?? ""}`;
