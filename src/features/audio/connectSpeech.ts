import type { Container } from "../../core/state/createContainer";
import { navigatorProvider } from "../../core/ui/navigator/navigatorProvider";
import { ttsChannelModeProvider } from "./speechSettings";
import { systemVoiceMissing } from "./systemVoiceMissing";

/**
 * If the learner wants only the phone's own voice and it has none, cards would stay silent. So the mode
 * changes to `auto`, and a sheet explains it.
 */
export function connectSpeech(container: Container) {
  systemVoiceMissing.notify = async () => {
    container.set(ttsChannelModeProvider, "auto");
    const { showSpeechNoticeSheet } = await import("./showSpeechNoticeSheet");
    await showSpeechNoticeSheet(container.get(navigatorProvider));
  };
}
