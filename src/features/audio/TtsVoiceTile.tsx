import CheckIcon from "~icons/material-symbols/check-circle-rounded";
import ChildIcon from "~icons/material-symbols/child-care-outline-rounded";
import FemaleIcon from "~icons/material-symbols/face-3-rounded";
import MaleIcon from "~icons/material-symbols/face-6-rounded";
import NeutralIcon from "~icons/material-symbols/face-rounded";
import VolumeIcon from "~icons/material-symbols/volume-up-rounded";
import type { SpeechVoice } from "../../core/net/contract/voices";
import { classes } from "../../core/ui/classes";
import { useLanguage, useText } from "../../core/ui/useText";
import { Spinner } from "../../core/ui/widgets/Button";
import { Chip, type ChipTone } from "../../core/ui/widgets/Chip";
import { IconButton } from "../../core/ui/widgets/IconButton";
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

/** One voice to choose, and to hear first. */
export function TtsVoiceTile({ voice, selected, isSpeaking, onTap, onPreview }: TtsVoiceTileProps) {
  const say = useText();
  const language = useLanguage();
  const Face = faces[voice.gender.toLowerCase()] ?? NeutralIcon;
  const description = voiceDescription(voice, language);
  return (
    <li
      className={classes(
        "flex items-center rounded-[1.25rem] border pr-2 shadow-card transition-colors duration-180",
        selected ? "border-brand bg-brand-soft" : "border-line/60 bg-surface",
      )}
    >
      <button
        type="button"
        aria-pressed={selected}
        onClick={onTap}
        className="flex min-w-0 flex-1 items-center gap-3 rounded-[1.25rem] py-3 pl-3.5 text-left"
      >
        <span className="relative flex size-10.5 shrink-0 items-center justify-center rounded-full bg-raised text-2xl text-brand">
          <Face aria-hidden />
          {selected && <CheckIcon className="absolute -right-1 -bottom-1 rounded-full bg-surface text-lg" />}
        </span>
        <span className="min-w-0 flex-1">
          <span className="flex flex-wrap items-center gap-x-2 gap-y-1">
            <span className="line-clamp-2 font-semibold text-base">{voiceName(voice, language)}</span>
            {voice.is_default === 1 && <Chip tone="success">{say(texts.recommended)}</Chip>}
            <Chip tone={languageTones[primaryLanguageSubtag(voice.language)]}>
              {voiceLanguage(voice, language)}
            </Chip>
          </span>
          {description && <span className="mt-0.5 line-clamp-2 text-muted text-sm">{description}</span>}
        </span>
      </button>
      <IconButton
        icon={isSpeaking ? <Spinner /> : <VolumeIcon />}
        label={say(isSpeaking ? texts.stopPreview : texts.preview)}
        disabled={!voice.sample_text}
        onClick={onPreview}
        className="text-brand"
      />
    </li>
  );
}
