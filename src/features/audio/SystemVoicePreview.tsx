import VolumeIcon from "~icons/material-symbols/volume-up-rounded";
import { useAtomValue } from "../../core/state/atom";
import type { Language, Text } from "../../core/text/Text";
import { useText } from "../../core/ui/useText";
import { Button, Spinner } from "../../core/ui/widgets/Button";
import { primaryLanguageSubtag } from "./languageNames";
import { systemVoiceProvider } from "./TtsService";
import { texts } from "./texts";
import { useAudition } from "./useAudition";
import { voiceSettingsProvider } from "./voices";

const tags = { zh: "zh-CN", en: "en-US" } as const;

/** Two buttons to try the phone's own voice, in Chinese and in English. */
export function SystemVoicePreview({
  labels,
  disabled,
}: {
  labels: Record<Language, Text>;
  disabled?: boolean;
}) {
  const say = useText();
  const system = useAtomValue(systemVoiceProvider);
  const { voices } = useAtomValue(voiceSettingsProvider);
  const { speaking, toggle } = useAudition();
  const audition = (language: Language) => {
    const sample = voices.find(
      (voice) => voice.sample_text && primaryLanguageSubtag(voice.language) === language,
    );
    const text = sample?.sample_text || texts.sample[language];
    return toggle(language, (signal) => system.speak({ text, lang: tags[language] }, signal));
  };
  return (
    <div className="flex flex-wrap gap-2.5">
      {(["zh", "en"] as const).map((language) => (
        <Button
          key={language}
          kind="secondary"
          className="flex-auto"
          disabled={disabled}
          icon={speaking === language ? <Spinner /> : <VolumeIcon className="text-lg" />}
          onClick={() => audition(language)}
        >
          {say(speaking === language ? texts.playing : labels[language])}
        </Button>
      ))}
    </div>
  );
}
