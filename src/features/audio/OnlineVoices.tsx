import { type ReactNode, useState } from "react";
import NoCloudIcon from "~icons/material-symbols/cloud-off-outline-rounded";
import StorageIcon from "~icons/material-symbols/database-outline";
import VoicesIcon from "~icons/material-symbols/inventory-2-outline-rounded";
import NoMatchIcon from "~icons/material-symbols/search-off-rounded";
import type { SpeechVoice } from "../../core/net/contract/voices";
import { useAtom, useAtomValue, useSetAtom } from "../../core/state/atom";
import { useReloadOnShow } from "../../core/state/useReloadOnShow";
import { formatByteSize } from "../../core/text/formatByteSize";
import type { Text } from "../../core/text/Text";
import { AppToast } from "../../core/ui/AppToast";
import { commonTexts } from "../../core/ui/commonTexts";
import { useLanguage, useText } from "../../core/ui/useText";
import { Button } from "../../core/ui/widgets/Button";
import { ChipRow, ChoiceChip } from "../../core/ui/widgets/Chip";
import { EmptyState } from "../../core/ui/widgets/EmptyState";
import { ListSkeleton } from "../../core/ui/widgets/Skeleton";
import { activeTtsVoiceProvider } from "./speechSettings";
import { ttsAudioCacheProvider, ttsServiceProvider } from "./TtsService";
import { TtsVoiceTile } from "./TtsVoiceTile";
import { texts } from "./texts";
import { useAudition } from "./useAudition";
import {
  cachedSpeechSizeProvider,
  onlineVoicesProvider,
  voiceLanguage,
  voiceName,
  voiceSettingsProvider,
} from "./voices";

/** Texts that depend on where the voices are listed. */
interface VoiceListWords {
  count?: (count: number) => Text;
  voiceChosen: (name: string) => Text;
  noMatch: Text;
  cacheCleared: Text;
}

/** Lists the server's voices, to try them and choose one. */
export function OnlineVoices({ words }: { words: VoiceListWords }) {
  const say = useText();
  const language = useLanguage();
  const [{ voices, isLoading }, reload] = useAtom(voiceSettingsProvider);
  useReloadOnShow(onlineVoicesProvider);
  const [filter, setFilter] = useState<string>();
  const firstOfLanguage = voices.filter(
    (voice, index) => voices.findIndex(({ language }) => language === voice.language) === index,
  );
  const shownVoices = filter === undefined ? voices : voices.filter((voice) => voice.language === filter);
  const retry = { label: commonTexts.retry, onTap: reload };
  const reset = { label: texts.resetFilters, onTap: () => setFilter(undefined) };
  return (
    <>
      {voices.length > 0 && (
        <ChipRow>
          <ChoiceChip selected={filter === undefined} onTap={() => setFilter(undefined)}>
            {say(texts.allLanguages)}
          </ChoiceChip>
          {firstOfLanguage.map((voice) => (
            <ChoiceChip
              key={voice.language}
              selected={filter === voice.language}
              onTap={() => setFilter(voice.language)}
            >
              {voiceLanguage(voice, language)}
            </ChoiceChip>
          ))}
        </ChipRow>
      )}
      <div className="flex min-h-11 flex-wrap items-center justify-between gap-x-3 px-1 text-muted text-sm">
        {words.count && voices.length > 0 && (
          <span className="flex items-center gap-1.5">
            <VoicesIcon className="text-base" />
            {say(words.count(shownVoices.length))}
          </span>
        )}
        <CachedSpeech cleared={words.cacheCleared} />
      </div>
      {shownVoices.length > 0 ? (
        <VoiceList voices={shownVoices} voiceChosen={words.voiceChosen} />
      ) : voices.length > 0 ? (
        <NoVoices icon={<NoMatchIcon />} title={words.noMatch} action={reset} />
      ) : isLoading ? (
        <ListSkeleton />
      ) : (
        <NoVoices icon={<NoCloudIcon />} title={texts.noVoices} action={retry} />
      )}
    </>
  );
}

interface NoVoicesProps {
  icon: ReactNode;
  title: Text;
  action: { label: Text; onTap: () => void };
}

function NoVoices({ icon, title, action }: NoVoicesProps) {
  const say = useText();
  const button = (
    <Button kind="secondary" onClick={action.onTap}>
      {say(action.label)}
    </Button>
  );
  return <EmptyState icon={icon} title={say(title)} action={button} />;
}

interface VoiceListProps extends Pick<VoiceListWords, "voiceChosen"> {
  voices: readonly SpeechVoice[];
}

function VoiceList({ voices, voiceChosen }: VoiceListProps) {
  const language = useLanguage();
  const tts = useAtomValue(ttsServiceProvider);
  const [active, setActive] = useAtom(activeTtsVoiceProvider);
  const measureCache = useSetAtom(cachedSpeechSizeProvider);
  const { speaking, toggle } = useAudition();
  const choose = (voice: SpeechVoice) => {
    if (voice.vcn === active) return;
    setActive(voice.vcn);
    AppToast.showSuccess(voiceChosen(voiceName(voice, language)));
  };
  const preview = ({ vcn, language: lang, sample_text: text }: SpeechVoice) =>
    toggle(vcn, async (signal) => {
      await tts.speak({ text, lang, voice: vcn }, signal);
      measureCache();
    });
  return (
    <ul className="flex flex-col gap-2.5">
      {voices.map((voice) => (
        <TtsVoiceTile
          key={voice.vcn}
          voice={voice}
          selected={voice.vcn === active}
          isSpeaking={speaking === voice.vcn}
          onTap={() => choose(voice)}
          onPreview={() => preview(voice)}
        />
      ))}
    </ul>
  );
}

function CachedSpeech({ cleared }: { cleared: Text }) {
  const say = useText();
  const cache = useAtomValue(ttsAudioCacheProvider);
  const [{ data: size = 0 }, measure] = useAtom(cachedSpeechSizeProvider);
  useReloadOnShow(cachedSpeechSizeProvider);
  const clear = async () => {
    await cache.clear();
    measure();
    AppToast.info(cleared);
  };
  return (
    <span className="ml-auto flex items-center gap-1.5">
      <StorageIcon className="text-base" />
      {say(texts.localCache(size ? formatByteSize(size) : "0 KB"))}
      {size > 0 && (
        <button type="button" onClick={clear} className="min-h-11 px-1 font-bold text-brand">
          {say(texts.clear)}
        </button>
      )}
    </span>
  );
}
