import type { Container } from "../../core/state/createContainer";
import { navigatorProvider } from "../../core/ui/navigator/navigatorProvider";
import { ttsChannelModeProvider } from "./speechSettings";
import { systemVoiceMissing } from "./systemVoiceMissing";

/**
 * Who wants only the phone's own voice, and has none, would hear nothing: from then on the server's voice reads, and a
 * sheet says so.
 */
export function connectSpeech(container: Container) {
  systemVoiceMissing.tell = async () => {
    container.set(ttsChannelModeProvider, "auto");
    const { showSpeechNoticeSheet } = await import("./showSpeechNoticeSheet");
    await showSpeechNoticeSheet(container.get(navigatorProvider));
  };
}
