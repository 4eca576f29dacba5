import { useText } from "../../core/ui/useText";
import { sttFailureText } from "./SttModelState";
import { useSttModels } from "./useSttModels";

/** Why the last download, or the list itself, did not come. */
export function FailureLine() {
  const say = useText();
  const { state } = useSttModels();
  const failure = sttFailureText(state);
  return (
    failure && (
      <p role="alert" className="mt-3 rounded-xl bg-danger-soft px-3 py-2 text-danger text-sm">
        {say(failure)}
      </p>
    )
  );
}
