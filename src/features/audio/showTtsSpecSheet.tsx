import { useState } from "react";
import StopIcon from "~icons/material-symbols/stop-rounded";
import VolumeIcon from "~icons/material-symbols/volume-up-rounded";
import { useAtomValue } from "../../core/state/atom";
import type { TtsSpec } from "../../core/text/fieldMarkup";
import type { Navigator } from "../../core/ui/navigator/Navigator";
import { useText } from "../../core/ui/useText";
import { Button } from "../../core/ui/widgets/Button";
import { ChoiceChip } from "../../core/ui/widgets/Chip";
import { Sheet } from "../../core/ui/widgets/Sheet";
import { Slider } from "../../core/ui/widgets/Slider";
import { TextField } from "../../core/ui/widgets/TextField";
import { languageNames, primaryLanguageSubtag } from "./languageNames";
import { ttsServiceProvider } from "./TtsService";
import { texts } from "./texts";
import { useAudition } from "./useAudition";

const languages = ["en_US", "zh_CN", "ja_JP", "ko_KR", "fr_FR", "de_DE", "es_ES"];

/** What is to be read aloud, and how; it can be heard first. Nothing when the learner thinks better of it. */
export function showTtsSpecSheet(navigator: Navigator, text = ""): Promise<TtsSpec | undefined> {
  return navigator.showSheet<TtsSpec>((close) => <TtsSpecSheet initialText={text} onDone={close} />);
}

function TtsSpecSheet({ initialText, onDone }: { initialText: string; onDone: (spec: TtsSpec) => void }) {
  const say = useText();
  const service = useAtomValue(ttsServiceProvider);
  const [spec, setSpec] = useState<TtsSpec>({ text: initialText, language: "en_US", speed: 1 });
  const [hasFailed, setHasFailed] = useState(false);
  const { speaking, toggle } = useAudition(() => setHasFailed(true));
  const change = (part: Partial<TtsSpec>) => {
    setSpec({ ...spec, ...part });
    setHasFailed(false);
  };
  const text = spec.text.trim();
  const listen = () => {
    setHasFailed(false);
    toggle("passage", (signal) => service.speak({ text, lang: spec.language, speed: spec.speed }, signal));
  };
  return (
    <Sheet
      title={say(texts.speechOfField)}
      footer={
        <>
          <Button
            kind="secondary"
            wide
            disabled={!text && !speaking}
            icon={speaking ? <StopIcon aria-hidden /> : <VolumeIcon aria-hidden />}
            onClick={listen}
          >
            {say(speaking ? texts.stopPreview : texts.preview)}
          </Button>
          <Button wide disabled={!text} onClick={() => onDone({ ...spec, text })}>
            {say(texts.confirm)}
          </Button>
        </>
      }
    >
      <TextField
        label={say(texts.spokenText)}
        placeholder={say(texts.spokenTextHint)}
        multiline
        rows={3}
        autoFocus={!initialText}
        value={spec.text}
        onChange={(text) => change({ text })}
      />
      <div className="-mx-4 mt-4 flex gap-2 overflow-x-auto px-4 pb-1 [scrollbar-width:none]">
        {languages.map((language) => (
          <ChoiceChip key={language} selected={language === spec.language} onTap={() => change({ language })}>
            {say(languageNames[primaryLanguageSubtag(language)]!)}
          </ChoiceChip>
        ))}
      </div>
      <div className="mt-4 flex items-center justify-between px-1 text-sm">
        <span className="font-bold text-muted">{say(texts.speechRate)}</span>
        <span className="font-bold text-brand tabular-nums">{spec.speed.toFixed(1)}x</span>
      </div>
      <Slider
        label={say(texts.speechRate)}
        min={0.5}
        max={2}
        step={0.1}
        value={spec.speed}
        onChange={(speed) => change({ speed: Number(speed.toFixed(1)) })}
      />
      {hasFailed && (
        <p role="alert" className="px-1 text-danger text-sm">
          {say(texts.playFailed)}
        </p>
      )}
    </Sheet>
  );
}
