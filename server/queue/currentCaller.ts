import { AsyncLocalStorage } from "node:async_hooks";

export interface CallerKey {
  /** An account, or the network for requests without a login. */
  readonly caller: unknown;
  /** Limits need both: an attacker can create hundreds of accounts within minutes. */
  readonly network: unknown;
}

/** The caller of a request with a login. All requests of a network without one count as a single caller. */
export const accountCaller = ({ network }: Pick<CallerKey, "network">, accountId: number): CallerKey => ({
  network,
  caller: `account ${accountId}`,
});

/** False without a login: a whole class may be behind such a caller, so limits per person do not apply. */
export const isOnePerson = ({ network, caller }: CallerKey): boolean => caller !== network;

const callerStorage = new AsyncLocalStorage<CallerKey>();

/** Sets the caller in the request context. It also applies to everything asynchronous that `work` starts. */
export const runAsCaller = <Result>(caller: CallerKey, work: () => Result): Result =>
  callerStorage.run(caller, work);

/**
 * Returns the caller from the request context. Background work has none. It counts as a new caller each time,
 * so that it does not wait behind its own earlier queries.
 */
export function currentCaller(): CallerKey {
  const server = Symbol("the server");
  return callerStorage.getStore() ?? { caller: server, network: server };
}
