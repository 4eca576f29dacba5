import { troubleOf } from "../engine/DatabaseError";

const patienceMs = 15_000;

/** For the collection's files: a tab that was just closed, or a worker that was ended, may hold them for a moment longer. */
export async function whenFree<Result>(action: () => Promise<Result>): Promise<Result> {
  const giveUp = Date.now() + patienceMs;
  for (;;) {
    try {
      return await action();
    } catch (error) {
      if (troubleOf(error) !== "openElsewhere" || Date.now() > giveUp) throw error;
      await new Promise((resolve) => setTimeout(resolve, 50));
    }
  }
}
