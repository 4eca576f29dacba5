import { databaseErrorKind } from "../engine/DatabaseError";

const timeoutMs = 15_000;

/** Retries while the files are locked: a closed tab or worker releases them with a delay. */
export async function retryWhileLocked<Result>(action: () => Promise<Result>): Promise<Result> {
  const deadline = Date.now() + timeoutMs;
  for (;;) {
    try {
      return await action();
    } catch (error) {
      if (databaseErrorKind(error) !== "openElsewhere" || Date.now() > deadline) throw error;
      await new Promise((resolve) => setTimeout(resolve, 50));
    }
  }
}
