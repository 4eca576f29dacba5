import type { Navigator } from "../../core/ui/navigator/Navigator";
import { AudioRecorderDialog } from "./AudioRecorderDialog";

/** Records a sound, or takes one from the phone; nothing when the learner thinks better of it. */
export function showAudioRecorderDialog(navigator: Navigator): Promise<File | undefined> {
  return navigator.showDialog<File>((close) => <AudioRecorderDialog onClose={close} />, { isFirm: true });
}
