import ErrorIcon from "~icons/material-symbols/error-outline-rounded";
import { errorText } from "../../text/errorText";
import { commonTexts } from "../commonTexts";
import { useText } from "../useText";
import { Button } from "./Button";
import { EmptyState } from "./EmptyState";

interface ErrorViewProps {
  title?: string;
  error: unknown;
  onRetry?: () => void;
}

/** Shows why loading has failed, with a retry button. */
export function ErrorView({ title, error, onRetry }: ErrorViewProps) {
  const say = useText();
  return (
    <div role="alert">
      <EmptyState
        icon={<ErrorIcon />}
        title={title ?? say(commonTexts.loadFailed)}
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
