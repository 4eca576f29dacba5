import { serverLog } from "./serverLog";

/**
 * For what is done every few seconds or minutes. What keeps it from being done stands in the log once, until it is done
 * again: a database that is away for a night would fill the log.
 */
export function recurring(trouble: string, work: () => Promise<unknown>): () => Promise<void> {
  let isKnown = false;
  return async () => {
    try {
      await work();
      isKnown = false;
    } catch (error) {
      if (!isKnown) serverLog.error(trouble, error);
      isKnown = true;
    }
  };
}
