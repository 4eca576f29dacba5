import { recurring } from "./recurring";

const everyMs = 5000;
const lostAfterMs = 30_000;

/**
 * For work that one process does while others may ask for it: every few seconds, `say` notes in its row that somebody is
 * still on it, and tells whether it is still wanted. Gives the way to stop.
 */
export function showAlive(say: () => Promise<boolean>, { giveUp }: { giveUp: () => void }): () => void {
  const show = recurring("Something that is being done looks forgotten", async () => {
    if (!(await say())) giveUp();
  });
  const timer = setInterval(show, everyMs);
  return () => clearInterval(timer);
}

/** Whoever was last heard of before this has ended without a word, and their work is lost. */
export const lostBefore = (now: number) => new Date(now - lostAfterMs);
