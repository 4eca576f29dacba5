import { useText } from "../../core/ui/useText";
import { texts } from "./texts";

/** Tells those who listen to the screen when an answer begins, and when it is there. What has failed says so itself. */
export function AiStatus({ run }: { run: { readonly isDone: boolean } | undefined }) {
  const say = useText();
  return (
    <p role="status" className="sr-only">
      {run && say(run.isDone ? texts.answered : texts.writing)}
    </p>
  );
}
