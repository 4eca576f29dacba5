import type { Navigator } from "../../core/ui/navigator/Navigator";
import { Dictation } from "./Dictation";
import { SmartNoteVoiceBottomSheet } from "./SmartNoteVoiceBottomSheet";

/**
 * Speaking in place of typing: gives what was said. The back gesture and a tap beside the sheet count as done; only who
 * says so drops it.
 */
export async function showVoiceDictationSheet(navigator: Navigator): Promise<string | undefined> {
  const dictation = new Dictation();
  const choice = await navigator.showSheet<"drop">((close) => (
    <SmartNoteVoiceBottomSheet dictation={dictation} onClose={close} />
  ));
  const text = await dictation.finish();
  return choice === "drop" ? undefined : text || undefined;
}
