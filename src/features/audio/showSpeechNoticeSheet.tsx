/*
 * Shows a notice that the phone has no voice, and leads to the voice settings if the learner wants
 * to choose one. The sheet closes with a boolean, and the function that opened it waits for this
 * answer before it opens the next sheet. A flag shared by all calls keeps a second notice from
 * opening above the first.
 */
import VoiceIcon from "~icons/material-symbols/record-voice-over-outline-rounded";
import TuneIcon from "~icons/material-symbols/tune-rounded";
import { useAtomValue } from "../../core/state/atom";
import type { Navigator } from "../../core/ui/navigator/Navigator";
import { useLanguage, useText } from "../../core/ui/useText";
import { Button } from "../../core/ui/widgets/Button";
import { Sheet } from "../../core/ui/widgets/Sheet";
import { showVoiceSettingsSheet } from "./showVoiceSettingsSheet";
import { texts } from "./texts";
import { onlineVoicesProvider, voiceName } from "./voices";

/**
 * Lives outside the component because it must be known before a sheet is rendered.
 */
let isShown = false;

/**
 * Explains that the phone has no voice, and that a server voice reads instead. Only one sheet at a time
 * opens, because a whole deck may be waiting to speak.
 */
export async function showSpeechNoticeSheet(navigator: Navigator) {
  if (isShown) return;
  // Set before the `await`, so that a call arriving while the sheet is open returns at once.
  isShown = true;
  const wantsToChoose = await navigator.showSheet<boolean>((close) => <SpeechNoticeSheet onClose={close} />);
  isShown = false;
  // The settings open only after the notice has closed, and the returned promise lasts until they
  // close too.
  if (wantsToChoose) await showVoiceSettingsSheet(navigator);
}

function SpeechNoticeSheet({ onClose }: { onClose: (wantsToChoose: boolean) => void }) {
  const say = useText();
  const language = useLanguage();
  // While the list is loading, there are no names, and the notice appears without waiting for
  // them.
  const { data: voices = [] } = useAtomValue(onlineVoicesProvider);
  const names = voices.slice(0, 3).map((voice) => voiceName(voice, language));
  return (
    <Sheet
      title={
        <span className="flex items-center gap-3">
          <span className="flex size-11 shrink-0 items-center justify-center rounded-2xl bg-brand-soft text-2xl text-brand">
            <VoiceIcon />
          </span>
          {say(texts.speechNotice)}
        </span>
      }
      footer={
        <>
          <Button kind="secondary" wide onClick={() => onClose(false)}>
            {say(texts.understood)}
          </Button>
          <Button wide icon={<TuneIcon className="text-lg" />} onClick={() => onClose(true)}>
            {say(texts.chooseVoice)}
          </Button>
        </>
      }
    >
      <p className="px-1 text-muted text-sm">{say(texts.engineMissing)}</p>
      <div className="mt-4 rounded-2xl bg-raised/60 p-4">
        <p className="font-semibold text-base">{say(texts.switchedToOnline)}</p>
        <p className="mt-1 text-muted text-sm">{say(texts.voicesToChoose(names))}</p>
      </div>
    </Sheet>
  );
}
