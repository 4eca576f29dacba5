import { useCallback, useEffect, useRef, useState } from "react";
import CloseIcon from "~icons/material-symbols/close-rounded";
import RefreshIcon from "~icons/material-symbols/refresh-rounded";
import { AppLogger } from "../../../core/AppLogger";
import { ApiException } from "../../../core/net/ApiException";
import { apiClientProvider } from "../../../core/net/apiClientProvider";
import { minutesWithoutCaptcha } from "../../../core/net/contract/captcha";
import { useAtomValue } from "../../../core/state/atom";
import type { Text } from "../../../core/text/Text";
import { AppToast } from "../../../core/ui/AppToast";
import { classes } from "../../../core/ui/classes";
import { commonTexts } from "../../../core/ui/commonTexts";
import { useAskBeforeLeaving } from "../../../core/ui/navigator/useAskBeforeLeaving";
import { useText } from "../../../core/ui/useText";
import { Button, Spinner } from "../../../core/ui/widgets/Button";
import { DialogBox } from "../../../core/ui/widgets/DialogBox";
import { IconButton } from "../../../core/ui/widgets/IconButton";
import { PuzzleSlider } from "./PuzzleSlider";
import { checkSolution, fetchPuzzle, type SlidePuzzle } from "./slidePuzzle";
import { texts } from "./texts";

type Stage =
  { name: "loading" } | { name: "failed"; error: Text } | { name: "shown" | "checking"; puzzle: SlidePuzzle };

/** A captcha: the learner slides a tile into the gap of a picture. Closes with the ticket for the login. */
export function SliderCaptchaDialog({ captchaToken }: { captchaToken: string }) {
  const say = useText();
  const client = useAtomValue(apiClientProvider);
  const [stage, setStage] = useState<Stage>({ name: "loading" });
  const [progress, setProgress] = useState(0);
  const lastAttempt = useRef(0);
  const isChecking = stage.name === "checking";
  // The dialog cannot be closed during the check, since the solution may be right.
  const close = useAskBeforeLeaving<string>(isChecking, async () => false);

  const load = useCallback(async () => {
    const attempt = ++lastAttempt.current;
    setStage({ name: "loading" });
    setProgress(0);
    let next: Stage;
    try {
      next = { name: "shown", puzzle: await fetchPuzzle(client, captchaToken) };
    } catch (error) {
      const isAnswer = error instanceof ApiException;
      if (!isAnswer) AppLogger.error("[Captcha] The puzzle cannot be shown", error);
      next = { name: "failed", error: isAnswer ? error.text : texts.broken };
    }
    if (attempt === lastAttempt.current) setStage(next);
  }, [client, captchaToken]);

  useEffect(() => {
    load();
    return () => {
      lastAttempt.current += 1;
    };
  }, [load]);

  const submit = async () => {
    if (stage.name !== "shown") return;
    const { puzzle } = stage;
    const attempt = lastAttempt.current;
    setStage({ name: "checking", puzzle });
    try {
      close(await checkSolution(client, { captchaToken, puzzle, progress }));
    } catch (error) {
      if (attempt !== lastAttempt.current) return;
      AppToast.error(error instanceof ApiException ? error.text : texts.refused);
      load();
    }
  };

  return (
    <DialogBox
      title={
        <span className="flex items-center">
          <span className="min-w-0 flex-1">{say(texts.title)}</span>
          <IconButton
            icon={<RefreshIcon />}
            label={say(texts.another)}
            disabled={stage.name === "loading" || isChecking}
            onClick={load}
          />
          <IconButton
            icon={<CloseIcon />}
            label={say(commonTexts.cancel)}
            disabled={isChecking}
            onClick={() => close()}
            className="-mr-2"
          />
        </span>
      }
    >
      <div
        className={classes(
          "mx-auto flex max-w-85 flex-col justify-center",
          !("puzzle" in stage) && "min-h-74",
        )}
      >
        {stage.name === "loading" && (
          <span className="self-center text-2xl text-brand">
            <Spinner />
          </span>
        )}
        {stage.name === "failed" && (
          <div role="alert" className="flex flex-col items-center gap-3 text-center">
            <p>{say(stage.error)}</p>
            <Button kind="secondary" icon={<RefreshIcon />} onClick={load}>
              {say(texts.reload)}
            </Button>
          </div>
        )}
        {(stage.name === "shown" || isChecking) && (
          <PuzzleSlider
            puzzle={stage.puzzle}
            progress={progress}
            isBusy={isChecking}
            onChange={setProgress}
            onRelease={submit}
          />
        )}
        <p className="mt-3 text-center text-xs">{say(texts.unseen(minutesWithoutCaptcha))}</p>
      </div>
    </DialogBox>
  );
}
