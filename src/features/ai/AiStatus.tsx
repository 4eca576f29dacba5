import { useText } from "../../core/ui/useText";
import { texts } from "./texts";

/** Announces the start and the end of an answer to screen readers. Errors are alerts of their own. */
export function AiStatus({ run }: { run: { readonly isDone: boolean } | undefined }) {
  const say = useText();
  return (
    <p role="status" className="sr-only">
      {run && say(run.isDone ? texts.answered : texts.writing)}
    </p>
  );
}
