import OffIcon from "~icons/material-symbols/volume-off-rounded";
import OnIcon from "~icons/material-symbols/volume-up-rounded";
import { useAtom, useAtomValue, type WritableAtom } from "../../../core/state/atom";
import type { Language } from "../../../core/text/Text";
import { useText } from "../../../core/ui/useText";
import { IconButton } from "../../../core/ui/widgets/IconButton";
import { SegmentedSwitch } from "../../../core/ui/widgets/SegmentedSwitch";
import { texts } from "../texts";
import { SwitchRow } from "../view/SwitchRow";
import { gameEffectsEnabled, gameVoiceEnabled, gameVoiceLanguage } from "./gameAudioSettings";
import { gameSoundsProvider } from "./gameSounds";

/** Plays a sound after each change, so that the learner hears its effect. */
function useSoundSwitch(setting: WritableAtom<boolean, [boolean], void>) {
  const sounds = useAtomValue(gameSoundsProvider);
  const [isOn, set] = useAtom(setting);
  const change = (value: boolean) => {
    set(value);
    sounds.playSfx(value ? "uiToast" : "uiTab");
  };
  return [isOn, change] as const;
}

export function GameAudioSection() {
  const say = useText();
  const sounds = useAtomValue(gameSoundsProvider);
  const [hasEffects, setEffects] = useSoundSwitch(gameEffectsEnabled);
  const [hasVoice, setVoice] = useSoundSwitch(gameVoiceEnabled);
  const [language, setLanguage] = useAtom(gameVoiceLanguage);
  return (
    <>
      <SwitchRow
        title={texts.effects}
        detail={texts.effectsDetail}
        checked={hasEffects}
        onChange={setEffects}
      />
      <SwitchRow
        title={texts.announcer}
        detail={texts.announcerDetail}
        checked={hasVoice}
        onChange={setVoice}
      />
      {hasVoice && (
        <div className="flex flex-col gap-1.5">
          <span className="px-1 font-bold text-muted text-sm">{say(texts.announcerLanguage)}</span>
          <SegmentedSwitch<Language>
            label={say(texts.announcerLanguage)}
            options={[
              { value: "zh", label: say(texts.speaksChinese) },
              { value: "en", label: say(texts.speaksEnglish) },
            ]}
            value={language}
            onChange={(value) => {
              setLanguage(value);
              sounds.announce("matchFound");
            }}
          />
          {!sounds.canSpeak(language) && <p className="px-1 text-muted text-xs">{say(texts.noAnnouncer)}</p>}
        </div>
      )}
    </>
  );
}

export function GameSfxToggleButton() {
  const say = useText();
  const [isOn, set] = useSoundSwitch(gameEffectsEnabled);
  return (
    <IconButton
      icon={isOn ? <OnIcon /> : <OffIcon />}
      label={say(texts.effects)}
      aria-pressed={isOn}
      onClick={() => set(!isOn)}
    />
  );
}
