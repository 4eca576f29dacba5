import { useText } from "../../core/ui/useText";
import { Chip } from "../../core/ui/widgets/Chip";
import { texts } from "./texts";

/** Whether a note type or a card template came with the app or is the learner's own. */
export function OriginChip({ of }: { of: { preventDeletion: boolean } }) {
  const say = useText();
  return of.preventDeletion ? (
    <Chip>{say(texts.builtin)}</Chip>
  ) : (
    <Chip tone="success">{say(texts.custom)}</Chip>
  );
}
