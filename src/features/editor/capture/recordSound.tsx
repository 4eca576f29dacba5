import { useState } from "react";
import type { Navigator } from "../../../core/ui/navigator/Navigator";
import { useNavigator } from "../../../core/ui/navigator/navigatorProvider";
import { useAskBeforeLeaving } from "../../../core/ui/navigator/useAskBeforeLeaving";
import { AudioRecorderDialog } from "../../recording/AudioRecorderDialog";
import { texts } from "./texts";
import { useMediaIntake } from "./useMediaIntake";

/** Records a sound or picks an audio file. Returns its name in the media store. */
export function recordSound(navigator: Navigator): Promise<string | undefined> {
  return navigator.showDialog<string>(() => <Recorder />, { isFirm: true });
}

function Recorder() {
  const { addSound } = useMediaIntake();
  const navigator = useNavigator();
  const [hasSound, setHasSound] = useState(false);
  const close = useAskBeforeLeaving<string>(hasSound, () =>
    navigator.confirm({ title: texts.dropRecording, confirm: texts.drop, danger: true }),
  );
  const finish = async (sound?: File) => {
    const name = sound && (await addSound(sound));
    // If saving fails, the dialog keeps the sound for a retry, for example on a full disk.
    if (name) close(name);
    else if (!sound) navigator.back();
  };
  return <AudioRecorderDialog onClose={finish} onSound={setHasSound} />;
}
