import { withFailureLog } from "./withFailureLog";

const everyMs = 5000;
const lostAfterMs = 30_000;

/**
 * The heartbeat of a job that other processes may ask for. `writeHeartbeat` updates the job's row every few
 * seconds and returns whether the job is still wanted. If it is not, `abort` is called. Returns the function
 * that stops the heartbeat.
 */
export function startHeartbeat(
  writeHeartbeat: () => Promise<boolean>,
  { abort }: { abort: () => void },
): () => void {
  const sendHeartbeat = withFailureLog(
    "The heartbeat of a job failed, so other processes may count the job as lost",
    async () => {
      if (!(await writeHeartbeat())) abort();
    },
  );
  const timer = setInterval(sendHeartbeat, everyMs);
  return () => clearInterval(timer);
}

/** A job whose last heartbeat is older counts as lost: its process has died. */
export const heartbeatCutoff = (now: number) => new Date(now - lostAfterMs);
