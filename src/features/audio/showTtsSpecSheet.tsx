/*
 * Lets the learner edit a text to be spoken, hear it, and confirm it. The draft lives in `spec`,
 * and from it each render derives the trimmed text, the language and the passage. Listening and
 * confirming both use this passage, so what is heard is what is preloaded. Confirming also
 * remembers a language with Latin letters, which later serves as the guess for new texts.
 */
import { useState } from "react";
import SettingsIcon from "~icons/material-symbols/settings-suggest-outline-rounded";
import { useAtom, useAtomValue } from "../../core/state/atom";
import type { TtsSpec } from "../../core/text/fieldMarkup";
import type { Text } from "../../core/text/Text";
import type { Navigator } from "../../core/ui/navigator/Navigator";
import { useNavigator } from "../../core/ui/navigator/navigatorProvider";
import { useUnsavedChanges } from "../../core/ui/navigator/useUnsavedChanges";
import { useText } from "../../core/ui/useText";
import { ChipRow, ChoiceChip } from "../../core/ui/widgets/Chip";
import { Sheet } from "../../core/ui/widgets/Sheet";
import { TextField } from "../../core/ui/widgets/TextField";
import { SpeechRateRow } from "./SpeechRateRow";
import { showVoiceSettingsSheet } from "./showVoiceSettingsSheet";
import { isWrittenInLatin, likelyLanguage, speechLanguages } from "./speechLanguages";
import { lastLatinLanguageProvider } from "./speechSettings";
import { TtsPreviewControls } from "./TtsPreviewControls";
import { ttsServiceProvider } from "./TtsService";
import { texts } from "./texts";
import { useAudition } from "./useAudition";

/**
 * Edits a text to be read aloud, with its language and speed, and can play it. Returns `undefined` if the
 * learner cancels. Without a language in `start`, the most likely one is selected.
 */
export function showTtsSpecSheet(
  navigator: Navigator,
  start: Partial<TtsSpec> = {},
): Promise<TtsSpec | undefined> {
  return navigator.showSheet<TtsSpec>(() => <TtsSpecSheet start={start} />);
}

/**
 * Chips are compared by the keys of `speechLanguages`, which have an underscore: "en-US" from a
 * card must select "en_US".
 */
const tagOf = (language: string) => language.replace("-", "_");

function TtsSpecSheet({ start }: { start: Partial<TtsSpec> }) {
  const say = useText();
  const navigator = useNavigator();
  const service = useAtomValue(ttsServiceProvider);
  const [lastLanguage, setLastLanguage] = useAtom(lastLatinLanguageProvider);
  // Values in `start` replace these defaults. The language may stay unset, which means that it is
  // still guessed.
  const [spec, setSpec] = useState({ text: "", speed: 1, ...start });
  const [problem, setProblem] = useState<Text>();
  const { speaking, toggle } = useAudition(() => setProblem(texts.playFailed));
  const text = spec.text.trim();
  // Until a chip is tapped, the guess follows the typing: "猫" selects "zh_CN", and "cat" selects
  // the language used last. A tapped language stays, whatever is typed afterwards.
  const language = spec.language ?? likelyLanguage(text, lastLanguage);
  // Any edit also removes the message, since it was about the earlier text or settings.
  const change = (part: Partial<TtsSpec>) => {
    setSpec({ ...spec, ...part });
    setProblem(undefined);
  };
  const passage = { text, lang: language, speed: spec.speed };
  const listen = () => {
    // Clears the message of an earlier attempt, or explains why nothing plays.
    setProblem(text ? undefined : texts.nothingToRead);
    if (text) toggle("passage", (signal) => service.speak(passage, signal));
  };
  // Uses `onDone`, which is declared further down. This works because `confirm` runs only after
  // the render has reached that line.
  const confirm = () => {
    // Caches the sound, so that the card can also speak offline.
    void service.preload(passage);
    // Chinese, Japanese and Korean are recognized by their letters, so remembering them would only
    // spoil the guess for Latin texts.
    if (isWrittenInLatin(language)) setLastLanguage(language);
    // The guessed language is written into the result, so the caller gets a fixed one even if no
    // chip was tapped.
    onDone({ ...spec, text, language });
  };
  // Spaces at the ends do not count as a change, and neither does an emptied text, which could not
  // be confirmed anyway.
  const isTyped = text !== "" && text !== start.text?.trim();
  const onDone = useUnsavedChanges<TtsSpec>(isTyped, confirm);
  // The selected language comes first. Cards from other programs may have languages not offered here.
  const [first] = useState(tagOf(language));
  // A key that occurs twice keeps its first position. So "ja_JP" moves to the front of the seven
  // languages, while "it_IT" is added as an eighth. `first` is kept from the first render, so the
  // chips do not change places when another one is tapped.
  const languages = Object.keys({ [first]: first, ...speechLanguages });
  return (
    <Sheet
      title={
        <span className="flex flex-wrap items-center justify-between gap-x-3">
          {say(texts.speechOfField)}
          <button
            type="button"
            onClick={() => showVoiceSettingsSheet(navigator)}
            className="inline-flex min-h-11 items-center gap-1.5 font-semibold text-brand text-sm"
          >
            <SettingsIcon className="text-lg" />
            {say(texts.voicesAndEngine)}
          </button>
        </span>
      }
      footer={
        <TtsPreviewControls
          isPlaying={speaking !== undefined}
          onPlay={listen}
          onCancel={() => onDone()}
          onConfirm={text ? confirm : undefined}
        />
      }
    >
      <div className="mb-1.5 flex items-center justify-between px-1 text-sm">
        <span className="font-bold text-muted">{say(texts.spokenText)}</span>
        {spec.text && (
          <button
            type="button"
            onClick={() => change({ text: "" })}
            className="-my-2 min-h-11 px-2 font-semibold text-brand"
          >
            {say(texts.clearText)}
          </button>
        )}
      </div>
      <TextField
        aria-label={say(texts.spokenText)}
        placeholder={say(texts.spokenTextHint)}
        multiline
        rows={3}
        autoFocus={!start.text}
        value={spec.text}
        onChange={(text) => change({ text })}
      />
      <ChipRow className="mt-4 mb-3">
        {languages.map((tag) => (
          <ChoiceChip key={tag} selected={tag === tagOf(language)} onTap={() => change({ language: tag })}>
            {speechLanguages[tag] ? say(speechLanguages[tag]) : tag}
          </ChoiceChip>
        ))}
      </ChipRow>
      <SpeechRateRow speed={spec.speed} onChange={(speed) => change({ speed })} />
      {problem && (
        <p role="alert" className="px-1 text-danger text-sm">
          {say(problem)}
        </p>
      )}
    </Sheet>
  );
}
