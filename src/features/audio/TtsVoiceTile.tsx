import ChildIcon from "~icons/material-symbols/child-care-outline-rounded";
import FemaleIcon from "~icons/material-symbols/face-3-rounded";
import MaleIcon from "~icons/material-symbols/face-6-rounded";
import NeutralIcon from "~icons/material-symbols/face-rounded";
import VolumeIcon from "~icons/material-symbols/volume-up-rounded";
import type { SpeechVoice } from "../../core/net/contract/voices";
import { useLanguage, useText } from "../../core/ui/useText";
import { Spinner } from "../../core/ui/widgets/Button";
import { Chip, type ChipTone } from "../../core/ui/widgets/Chip";
import { IconButton } from "../../core/ui/widgets/IconButton";
import { VoiceTile } from "../../core/ui/widgets/VoiceTile";
import { primaryLanguageSubtag } from "./languageNames";
import { texts } from "./texts";
import { voiceDescription, voiceLanguage, voiceName } from "./voices";

const faces: Readonly<Record<string, typeof NeutralIcon>> = {
  female: FemaleIcon,
  male: MaleIcon,
  child: ChildIcon,
};

const languageTones: Readonly<Record<string, ChipTone>> = {
  zh: "brand",
  en: "teal",
  ja: "warning",
  ko: "warning",
};

interface TtsVoiceTileProps {
  voice: SpeechVoice;
  selected: boolean;
  isSpeaking: boolean;
  onTap: () => void;
  onPreview: () => void;
}

/** A voice that the learner can try and choose. */
export function TtsVoiceTile({ voice, selected, isSpeaking, onTap, onPreview }: TtsVoiceTileProps) {
  const say = useText();
  const language = useLanguage();
  const Face = faces[voice.gender.toLowerCase()] ?? NeutralIcon;
  const languageName = voiceLanguage(voice, language);
  const description = voiceDescription(voice, language);
  return (
    <VoiceTile
      icon={<Face aria-hidden />}
      name={voiceName(voice, language)}
      chips={
        <>
          {voice.is_default === 1 && <Chip tone="success">{say(texts.recommended)}</Chip>}
          {!description.includes(languageName) && (
            <Chip tone={languageTones[primaryLanguageSubtag(voice.language)]}>{languageName}</Chip>
          )}
        </>
      }
      detail={description}
      selected={selected}
      onTap={onTap}
      actions={
        <IconButton
          icon={isSpeaking ? <Spinner /> : <VolumeIcon />}
          label={say(isSpeaking ? texts.stopPreview : texts.preview)}
          disabled={!voice.sample_text}
          onClick={onPreview}
          className="text-brand"
        />
      }
    />
  );
}
