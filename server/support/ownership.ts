import { sql } from "kysely";
import type { Caller } from "../core/Api";
import type { Owned } from "./tables";

interface Reader {
  caller: Pick<Caller, "accountId">;
  anonymousId: string | undefined;
}

/** The owner of a new row. If the learner is signed in, that is only the account, not the phone. */
export function ownerOf({ caller, anonymousId }: Reader): Owned {
  return caller.accountId
    ? { account_id: caller.accountId, anonymous_id: null }
    : { account_id: null, anonymous_id: anonymousId ?? null };
}

/** Whether a row belongs to the account, or to this phone while nobody was signed in. */
export const isOwn = ({ caller, anonymousId }: Reader) =>
  sql<boolean>`(account_id = ${caller.accountId ?? null} OR anonymous_id = ${anonymousId ?? null})`;

/** The key in `notification_states`, which stores what each reader has read or deleted. */
export const readerName = ({ accountId, anonymousId }: { accountId?: number; anonymousId?: string }) =>
  accountId ? `account ${accountId}` : `phone ${anonymousId ?? ""}`;
