import ErrorIcon from "~icons/material-symbols/error-outline-rounded";
import { texts } from "../texts";
import { useText } from "../useText";
import { Button } from "./Button";
import { EmptyState } from "./EmptyState";

/** In the place of a screen that could not be fetched or drawn. Only a new start asks for its code again. */
export function ScreenFailure() {
  const say = useText();
  return (
    <div role="alert">
      <EmptyState
        icon={<ErrorIcon />}
        title={say(texts.loadFailed)}
        body={say(texts.screenFailed)}
        action={
          <Button kind="secondary" onClick={() => location.reload()}>
            {say(texts.retry)}
          </Button>
        }
      />
    </div>
  );
}
