import { AsyncLocalStorage } from "node:async_hooks";

export interface Asker {
  /** An account, or the network of those who are not signed in. */
  readonly caller: unknown;
  /** From where they ask: a stranger can have hundreds of accounts within minutes. */
  readonly network: unknown;
}

/** Whoever is signed in takes their own turns among those of their network, and all others there share one. */
export const signedIn = ({ network }: Pick<Asker, "network">, accountId: number): Asker => ({
  network,
  caller: `account ${accountId}`,
});

/** Those who are not signed in may be a whole class. What one person may have says nothing of them. */
export const isOnePerson = ({ network, caller }: Asker): boolean => caller !== network;

const asking = new AsyncLocalStorage<Asker>();

/** Does something for somebody. Whatever it sets going is theirs, too, and nobody has to hand on the name. */
export const workFor = <Result>(who: Asker, work: () => Result): Result => asking.run(who, work);

/** Whose turn it would be. What the server does by itself is for somebody new each time, so it waits no longer than others. */
export function whoAsks(): Asker {
  const itself = Symbol("the server");
  return asking.getStore() ?? { caller: itself, network: itself };
}
