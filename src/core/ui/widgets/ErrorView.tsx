import ErrorIcon from "~icons/material-symbols/error-outline-rounded";
import { errorText } from "../../text/errorText";
import { commonTexts } from "../commonTexts";
import { useText } from "../useText";
import { Button } from "./Button";
import { EmptyState } from "./EmptyState";

/** A failed load: what went wrong, and a button that tries again. */
export function ErrorView({ error, onRetry }: { error: unknown; onRetry?: () => void }) {
  const say = useText();
  return (
    <div role="alert">
      <EmptyState
        icon={<ErrorIcon />}
        title={say(commonTexts.loadFailed)}
        body={say(errorText(error))}
        action={
          onRetry && (
            <Button kind="secondary" onClick={onRetry}>
              {say(commonTexts.retry)}
            </Button>
          )
        }
      />
    </div>
  );
}
