import { useText } from "../../core/ui/useText";
import { sttFailureText } from "./SttModelState";
import { useSttModels } from "./useSttModels";

/** Shows why a download, or the list of models, has failed. */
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
