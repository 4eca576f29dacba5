import type { NoteId } from "../../../core/db/ids";
import { useAtomValue } from "../../../core/state/atom";
import { AiStatus } from "../AiStatus";
import { lastRunProvider } from "./aiRuns";

export function NoteAiStatus({ noteId }: { noteId: NoteId }) {
  const run = useAtomValue(lastRunProvider);
  return <AiStatus run={run?.noteId === noteId ? run : undefined} />;
}
