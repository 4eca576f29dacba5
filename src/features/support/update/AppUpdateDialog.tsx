import ArrowIcon from "~icons/material-symbols/arrow-forward-rounded";
import UpdateIcon from "~icons/material-symbols/system-update-outline-rounded";
import { appBuild, appVersion } from "../../../core/appVersion";
import type { AppUpdateInfo } from "../../../core/net/contract/version";
import { scrolledByKey } from "../../../core/ui/scrolledByKey";
import { useText } from "../../../core/ui/useText";
import { Button } from "../../../core/ui/widgets/Button";
import { Chip } from "../../../core/ui/widgets/Chip";
import { DialogBox } from "../../../core/ui/widgets/DialogBox";
import { texts } from "./texts";

export type UpdateChoice = "update" | "skip";

interface AppUpdateDialogProps {
  info: AppUpdateInfo;
  onChoose: (choice?: UpdateChoice) => void;
}

/** Shows what is new, and offers to install the update. A forced update leaves no other choice. */
export function AppUpdateDialog({ info, onChoose }: AppUpdateDialogProps) {
  const say = useText();
  const { force_update: isForced, latest_build, latest_version } = info;
  const notes = info.release_notes || info.message;
  return (
    <DialogBox
      title={
        <span className="flex items-center gap-3">
          <span className="flex size-11 shrink-0 items-center justify-center rounded-2xl bg-brand-soft text-2xl text-brand">
            <UpdateIcon />
          </span>
          <span className="min-w-0">
            {info.title || say(isForced ? texts.required : texts.available)}
            <span className="mt-1 flex flex-wrap items-center gap-1.5 font-normal text-muted text-xs tabular-nums">
              v{appVersion} ({appBuild})
              <ArrowIcon />
              <Chip tone="brand">
                v{latest_version}
                {latest_build > 0 && ` (${latest_build})`}
              </Chip>
            </span>
          </span>
        </span>
      }
      actions={
        <>
          {!isForced && (
            <Button kind="secondary" onClick={() => onChoose()}>
              {say(texts.later)}
            </Button>
          )}
          <Button onClick={() => onChoose("update")}>{say(texts.updateNow)}</Button>
        </>
      }
    >
      {notes && (
        <>
          <h3 className="mt-1 font-bold text-ink">{say(texts.whatsNew)}</h3>
          <p
            ref={scrolledByKey}
            className="mt-2 max-h-[min(17.5rem,28dvh)] overflow-y-auto rounded-2xl border border-line bg-raised px-3.5 py-3 leading-relaxed"
            data-selectable
          >
            {/* Hanging indent, since each line begins with a bullet. */}
            {notes.split("\n").map((line, index) => (
              <span key={index} className="block pl-[0.5em] -indent-[0.5em]">
                {line}
              </span>
            ))}
          </p>
        </>
      )}
      {!isForced && latest_build > 0 && (
        <button
          type="button"
          onClick={() => onChoose("skip")}
          className="mx-auto mt-2 -mb-4 block min-h-11 px-3 text-muted text-xs"
        >
          {say(texts.skip)}
        </button>
      )}
    </DialogBox>
  );
}
