import { useAtom, useAtomValue } from "../../../core/state/atom";
import { truncateText } from "../../../core/text/truncateText";
import { useText } from "../../../core/ui/useText";
import { Checkbox } from "../../../core/ui/widgets/Checkbox";
import { maxOwnTextLength } from "./cardSource";
import { isTextLeftOutProvider, typedTextProvider } from "./sourceTexts";
import { texts } from "./texts";

/** Whether the typed text is used together with the document. */
export function OwnTextTick() {
  const say = useText();
  const typedText = useAtomValue(typedTextProvider).trim();
  const [isLeftOut, setLeftOut] = useAtom(isTextLeftOutProvider);
  if (!typedText) return null;
  if (typedText.length > maxOwnTextLength)
    return <p className="px-1 text-muted text-sm">{say(texts.textTooLong)}</p>;
  return (
    <div className="-my-1 px-1">
      <Checkbox checked={!isLeftOut} onChange={(isOn) => setLeftOut(!isOn)}>
        <span className="line-clamp-1">
          {say(texts.addText)} <span className="text-muted">{truncateText(typedText, 100)}</span>
        </span>
      </Checkbox>
    </div>
  );
}
