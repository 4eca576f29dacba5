import { serverLog } from "./serverLog";

/**
 * Wraps a periodic job so that a repeated failure is logged only once, until the job succeeds again. A
 * database that is down for a night would fill the log.
 */
export function withFailureLog(message: string, work: () => Promise<unknown>): () => Promise<void> {
  let isLogged = false;
  return async () => {
    try {
      await work();
      isLogged = false;
    } catch (error) {
      if (!isLogged) serverLog.error(message, error);
      isLogged = true;
    }
  };
}
