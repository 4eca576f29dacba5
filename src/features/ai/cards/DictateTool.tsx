import DictationIcon from "~icons/material-symbols/speech-to-text-rounded";
import { useAtom } from "../../../core/state/atom";
import { AppToast } from "../../../core/ui/AppToast";
import { useNavigator } from "../../../core/ui/navigator/navigatorProvider";
import { useText } from "../../../core/ui/useText";
import { showVoiceDictationSheet } from "../../dictation/showVoiceDictationSheet";
import { texts as dictationTexts } from "../../dictation/texts";
import { sourceToolLook } from "./SourceTextBox";
import { typedTextProvider, withParagraph } from "./sourceTexts";
import { texts } from "./texts";

/** Dictates text to make cards from. */
export function DictateTool() {
  const say = useText();
  const navigator = useNavigator();
  const [typedText, setTypedText] = useAtom(typedTextProvider);
  const dictate = async () => {
    const text = await showVoiceDictationSheet(navigator);
    if (!text) return;
    setTypedText(withParagraph(typedText, text));
    AppToast.showSuccess(texts.dictated);
  };
  return (
    <button type="button" className={sourceToolLook} onClick={dictate}>
      <DictationIcon className="text-lg" />
      {say(dictationTexts.voiceInput)}
    </button>
  );
}
