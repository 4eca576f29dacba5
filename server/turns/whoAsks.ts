import { AsyncLocalStorage } from "node:async_hooks";

interface Asking {
  /** An account, or the network of those who are not signed in. */
  readonly caller: string;
  readonly network: string;
}

const asking = new AsyncLocalStorage<Asking>();

/** Does something for somebody. Whatever it sets going is theirs, too, and nobody has to hand on the name. */
export const workFor = <Result>(who: Asking, work: () => Result): Result => asking.run(who, work);

/** Whose turn it would be. What the server does by itself is for somebody new each time, so it waits no longer than others. */
export const whoAsks = (): unknown => asking.getStore()?.caller ?? Symbol("the server");

/** From where they ask: a stranger can have hundreds of accounts within minutes. Where nobody knows, each is alone. */
export const networkOfCaller = (caller: unknown): unknown => asking.getStore()?.network ?? caller;
