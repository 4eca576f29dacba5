import type { NoteId } from "../../../core/db/ids";
import { useAtomValue } from "../../../core/state/atom";
import { useText } from "../../../core/ui/useText";
import { lastRunProvider } from "./aiRuns";
import { texts } from "./texts";

/** Tells those who listen to the screen when an answer about a note begins, and when it is there. */
export function AiStatus({ noteId }: { noteId: NoteId }) {
  const say = useText();
  const run = useAtomValue(lastRunProvider);
  return (
    <p role="status" className="sr-only">
      {run?.noteId === noteId && say(run.isDone ? texts.answered : texts.writing)}
    </p>
  );
}
