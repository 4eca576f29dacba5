import { useText } from "../../core/ui/useText";
import { Chip } from "../../core/ui/widgets/Chip";
import { texts } from "./texts";

/** Shows whether a note type or a card template is built-in or the learner's own. */
export function OriginChip({ of }: { of: { preventDeletion: boolean } }) {
  const say = useText();
  return of.preventDeletion ? (
    <Chip>{say(texts.builtin)}</Chip>
  ) : (
    <Chip tone="success">{say(texts.custom)}</Chip>
  );
}
