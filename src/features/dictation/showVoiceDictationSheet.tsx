import type { Navigator } from "../../core/ui/navigator/Navigator";
import { Dictation } from "./Dictation";
import { SmartNoteVoiceBottomSheet } from "./SmartNoteVoiceBottomSheet";

/**
 * Opens the dictation sheet and returns the text. Closing the sheet with the back gesture or a tap beside it
 * also returns the text. Only a confirmed "Discard" returns `undefined`.
 */
export async function showVoiceDictationSheet(navigator: Navigator): Promise<string | undefined> {
  const dictation = new Dictation();
  const choice = await navigator.showSheet<"drop">(() => <SmartNoteVoiceBottomSheet dictation={dictation} />);
  const text = await dictation.finish();
  return choice === "drop" ? undefined : text || undefined;
}
