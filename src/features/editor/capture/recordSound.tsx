import type { Navigator } from "../../../core/ui/navigator/Navigator";
import { AudioRecorderDialog } from "../../speech/AudioRecorderDialog";
import { useMediaIntake } from "./useMediaIntake";

/** Records a sound, or takes one of the phone; gives the name that it has in the media store. */
export function recordSound(navigator: Navigator): Promise<string | undefined> {
  return navigator.showDialog<string>((close) => <Recorder onClose={close} />, { isFirm: true });
}

function Recorder({ onClose }: { onClose: (name?: string) => void }) {
  const { addSound } = useMediaIntake();
  const finish = async (sound?: File) => {
    const name = sound && (await addSound(sound));
    // What found no room is still in the dialog, and can be saved when there is some.
    if (name || !sound) onClose(name);
  };
  return <AudioRecorderDialog onClose={finish} />;
}
