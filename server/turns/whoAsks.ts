import { AsyncLocalStorage } from "node:async_hooks";

const asking = new AsyncLocalStorage<string>();

/** Does something for somebody. Whatever it sets going is theirs, too, and nobody has to hand on the name. */
export const workFor = <Result>(caller: string, work: () => Result): Result => asking.run(caller, work);

/** Whose turn it would be. What the server does by itself is for somebody new each time, so it waits no longer than others. */
export const whoAsks = (): unknown => asking.getStore() ?? Symbol("the server");
