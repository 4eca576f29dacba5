import { useText } from "../../core/ui/useText";
import { ProgressBar } from "../../core/ui/widgets/ProgressBar";
import type { Installation } from "./installLibrary";
import { texts } from "./texts";

/** Shown instead of the button that has started the installation. */
export function InstallationProgress({ of: { message, progress } }: { of: Installation }) {
  const say = useText();
  return (
    <div role="status" className="flex min-h-12 flex-col justify-center gap-2">
      <span className="text-center font-semibold text-sm tabular-nums">
        {say(progress === undefined ? message : texts.withPercent(message, Math.round(progress * 100)))}
      </span>
      <ProgressBar
        label={say(message)}
        value={progress ?? 0.05}
        className={progress === undefined ? "animate-pulse" : undefined}
      />
    </div>
  );
}
