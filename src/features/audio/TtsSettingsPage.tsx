import { type ReactNode, useState } from "react";
import SmartIcon from "~icons/material-symbols/auto-awesome-outline-rounded";
import ReadyIcon from "~icons/material-symbols/check-circle-rounded";
import NoCloudIcon from "~icons/material-symbols/cloud-off-outline-rounded";
import CloudIcon from "~icons/material-symbols/cloud-outline";
import NoPhoneIcon from "~icons/material-symbols/mobile-off-outline-rounded";
import PhoneIcon from "~icons/material-symbols/mobile-outline-rounded";
import RefreshIcon from "~icons/material-symbols/refresh-rounded";
import VolumeIcon from "~icons/material-symbols/volume-up-rounded";
import type { SpeechVoice } from "../../core/net/contract/speech";
import { useAtom, useAtomValue, useSetAtom } from "../../core/state/atom";
import { useReloadOnShow } from "../../core/state/useReloadOnShow";
import { formatByteSize } from "../../core/text/formatByteSize";
import type { Text } from "../../core/text/Text";
import { AppToast } from "../../core/ui/AppToast";
import { classes } from "../../core/ui/classes";
import { useNavigator } from "../../core/ui/navigator/navigatorProvider";
import { Page } from "../../core/ui/navigator/Page";
import { useLanguage, useText } from "../../core/ui/useText";
import { Button, Spinner } from "../../core/ui/widgets/Button";
import { Card } from "../../core/ui/widgets/Card";
import { ChoiceChip } from "../../core/ui/widgets/Chip";
import { DialogBox } from "../../core/ui/widgets/DialogBox";
import { EmptyState } from "../../core/ui/widgets/EmptyState";
import { IconButton } from "../../core/ui/widgets/IconButton";
import { SegmentedSwitch } from "../../core/ui/widgets/SegmentedSwitch";
import { ListSkeleton } from "../../core/ui/widgets/Skeleton";
import { primaryLanguageSubtag } from "./languageNames";
import { activeTtsVoiceProvider, type TtsChannelMode, ttsChannelModeProvider } from "./speechSettings";
import { systemVoiceProvider, ttsAudioCacheProvider, ttsServiceProvider } from "./TtsService";
import { TtsVoiceTile } from "./TtsVoiceTile";
import { texts } from "./texts";
import { useAudition } from "./useAudition";
import {
  cachedSpeechSizeProvider,
  onlineVoicesProvider,
  systemLanguagesProvider,
  voiceLanguage,
  voiceName,
} from "./voices";

/** Who reads aloud: the server's voices, or the phone's own. */
export function TtsSettingsPage() {
  const say = useText();
  const [online, reloadVoices] = useAtom(onlineVoicesProvider);
  const [system, reloadSystem] = useAtom(systemLanguagesProvider);
  const [tab, setTab] = useState<"system" | "online">("online");
  useReloadOnShow(onlineVoicesProvider);
  // Nothing is called missing before somebody has looked.
  const isOnlineMissing = online.error !== undefined && !online.data?.length;
  const isSystemMissing = system.data?.length === 0;
  const refresh = () => {
    reloadVoices();
    reloadSystem();
  };
  return (
    <Page
      title={say(texts.title)}
      actions={<IconButton icon={<RefreshIcon />} label={say(texts.refresh)} onClick={refresh} />}
    >
      <SpeechMode isOnlineMissing={isOnlineMissing} isSystemMissing={isSystemMissing} />
      <SegmentedSwitch
        label={say(texts.title)}
        value={tab}
        onChange={setTab}
        options={[
          {
            value: "system",
            label: say(texts.systemVoice),
            icon: isSystemMissing ? <NoPhoneIcon /> : <PhoneIcon />,
          },
          {
            value: "online",
            label: say(texts.onlineVoices),
            icon: isOnlineMissing ? <NoCloudIcon /> : <CloudIcon />,
          },
        ]}
      />
      <div className="mt-4">
        {tab === "system" ? (
          <SystemVoicePanel languages={system.data} voices={online.data} />
        ) : online.data?.length ? (
          <OnlineVoices voices={online.data} />
        ) : online.isLoading ? (
          <ListSkeleton />
        ) : (
          <EmptyState icon={<NoCloudIcon />} title={say(texts.noVoices)} />
        )}
      </div>
    </Page>
  );
}

const modes = [
  { mode: "auto", label: texts.auto, detail: texts.autoExplained, Icon: SmartIcon },
  { mode: "online", label: texts.online, detail: texts.onlineExplained, Icon: CloudIcon },
  { mode: "system", label: texts.system, detail: texts.systemExplained, Icon: PhoneIcon },
] as const satisfies readonly { mode: TtsChannelMode; [more: string]: unknown }[];

function SpeechMode({
  isOnlineMissing,
  isSystemMissing,
}: {
  isOnlineMissing: boolean;
  isSystemMissing: boolean;
}) {
  const say = useText();
  const showGuide = useGuide();
  const [chosen, choose] = useAtom(ttsChannelModeProvider);
  const missing: Record<TtsChannelMode, boolean> = {
    auto: false,
    online: isOnlineMissing,
    system: isSystemMissing,
  };
  const tap = (mode: TtsChannelMode) => {
    if (!missing[mode]) choose(mode);
    else if (mode === "online") AppToast.info(texts.onlineUnavailable);
    else showGuide();
  };
  const explained = modes.find(({ mode }) => mode === chosen)!.detail;
  const problem = chosen === "system" ? texts.systemUnavailable : texts.checkConnection;
  return (
    <section className="mb-5">
      <h2 className="mb-2 px-1 font-bold text-muted text-sm">{say(texts.speechMode)}</h2>
      <div className="flex gap-2.5">
        {modes.map(({ mode, label, Icon }) => (
          <TtsChannelOptionTile
            key={mode}
            icon={<Icon aria-hidden />}
            label={label}
            selected={mode === chosen}
            isUnavailable={missing[mode]}
            onTap={() => tap(mode)}
          />
        ))}
      </div>
      <p className="mt-2.5 px-1 text-muted text-sm">
        {say(missing[chosen] ? problem : explained)}
        {chosen === "system" && isSystemMissing && (
          <button type="button" onClick={showGuide} className="ml-2 font-bold text-brand">
            {say(texts.howToEnable)}
          </button>
        )}
      </p>
    </section>
  );
}

interface TtsChannelOptionTileProps {
  icon: ReactNode;
  label: Text;
  selected: boolean;
  isUnavailable: boolean;
  onTap: () => void;
}

function TtsChannelOptionTile({ icon, label, selected, isUnavailable, onTap }: TtsChannelOptionTileProps) {
  const say = useText();
  return (
    <button
      type="button"
      aria-pressed={selected}
      onClick={onTap}
      className={classes(
        "flex min-h-19 min-w-0 flex-1 flex-col items-center justify-center gap-1 rounded-2xl border px-1 py-2 text-center font-semibold text-sm transition duration-150 active:scale-97",
        selected ? "border-brand bg-brand-soft" : "border-line/60 bg-surface",
        isUnavailable ? "text-warning" : selected ? "text-brand" : "text-muted",
      )}
    >
      <span className="text-2xl">{icon}</span>
      {say(label)}
    </button>
  );
}

/** Says where the phone's own voice is turned on. */
function useGuide() {
  const navigator = useNavigator();
  return () => void navigator.showDialog<void>((close) => <Guide onClose={close} />);
}

function Guide({ onClose }: { onClose: () => void }) {
  const say = useText();
  return (
    <DialogBox title={say(texts.guideTitle)} actions={<Button onClick={onClose}>{say(texts.gotIt)}</Button>}>
      <p>{say(texts.guide)}</p>
      <dl className="mt-3 flex flex-col gap-2">
        <InfoRow title="Android" value={say(texts.androidPath)} />
        <InfoRow title="iOS" value={say(texts.iosPath)} />
      </dl>
    </DialogBox>
  );
}

function InfoRow({ title, value }: { title: string; value: string }) {
  return (
    <div className="flex gap-3">
      <dt className="w-16 shrink-0 font-bold text-ink">{title}</dt>
      <dd>{value}</dd>
    </div>
  );
}

interface SystemVoicePanelProps {
  languages?: readonly string[];
  voices?: readonly SpeechVoice[];
}

function SystemVoicePanel({ languages, voices = [] }: SystemVoicePanelProps) {
  const say = useText();
  const showGuide = useGuide();
  const system = useAtomValue(systemVoiceProvider);
  const { speaking, toggle } = useAudition();
  if (!languages) return <ListSkeleton rows={1} />;
  if (languages.length === 0) {
    return (
      <EmptyState
        icon={<NoPhoneIcon />}
        title={say(texts.systemMissing)}
        body={say(texts.systemMissingDetail)}
        action={
          <Button kind="secondary" onClick={showGuide}>
            {say(texts.howToEnable)}
          </Button>
        }
      />
    );
  }
  const audition = (lang: string) => {
    const isSame = (voice: SpeechVoice) =>
      primaryLanguageSubtag(voice.language) === primaryLanguageSubtag(lang) && voice.sample_text;
    const text = voices.find(isSame)?.sample_text || say(texts.sample);
    return toggle(lang, (signal) => system.speak({ text, lang }, signal));
  };
  return (
    <Card>
      <div className="flex items-center gap-3">
        <ReadyIcon aria-hidden className="shrink-0 text-2xl text-success" />
        <div>
          <p className="font-semibold text-base">{say(texts.systemReady)}</p>
          <p className="text-muted text-sm">{say(texts.systemReadyDetail(languages.length))}</p>
        </div>
      </div>
      <div className="mt-4 flex gap-2.5">
        {(
          [
            ["zh-CN", texts.chinese],
            ["en-US", texts.english],
          ] as const
        ).map(([lang, label]) => (
          <Button
            key={lang}
            kind="secondary"
            className="flex-1"
            icon={speaking === lang ? <Spinner /> : <VolumeIcon aria-hidden className="text-lg" />}
            onClick={() => audition(lang)}
          >
            {say(label)}
          </Button>
        ))}
      </div>
    </Card>
  );
}

function OnlineVoices({ voices }: { voices: readonly SpeechVoice[] }) {
  const say = useText();
  const language = useLanguage();
  const tts = useAtomValue(ttsServiceProvider);
  const [active, setActive] = useAtom(activeTtsVoiceProvider);
  const measureCache = useSetAtom(cachedSpeechSizeProvider);
  const { speaking, toggle } = useAudition();
  const [wanted, setWanted] = useState<string>();
  const languages = [...new Map(voices.map((voice) => [voice.language, voice])).values()];
  // A language that the server has no longer is no filter.
  const filter = languages.some((voice) => voice.language === wanted) ? wanted : undefined;
  const shown = filter ? voices.filter((voice) => voice.language === filter) : voices;
  const choose = (voice: SpeechVoice) => {
    if (voice.vcn === active) return;
    setActive(voice.vcn);
    AppToast.showSuccess(texts.switchedTo(voiceName(voice, language)));
  };
  const preview = ({ vcn, language: lang, sample_text: text }: SpeechVoice) =>
    toggle(vcn, async (signal) => {
      await tts.speak({ text, lang, voice: vcn }, signal);
      measureCache();
    });
  return (
    <>
      <div className="-mx-4 flex gap-2 overflow-x-auto px-4 pb-1 [scrollbar-width:none]">
        <ChoiceChip selected={!filter} onTap={() => setWanted(undefined)}>
          {say(texts.allLanguages)}
        </ChoiceChip>
        {languages.map((voice) => (
          <ChoiceChip
            key={voice.language}
            selected={filter === voice.language}
            onTap={() => setWanted(voice.language)}
          >
            {voiceLanguage(voice, language)}
          </ChoiceChip>
        ))}
      </div>
      <div className="flex min-h-11 flex-wrap items-center justify-between gap-x-3 px-1 text-muted text-sm">
        <span>{say(texts.voicePacks(shown.length))}</span>
        <CachedSpeech />
      </div>
      <ul className="flex flex-col gap-2.5">
        {shown.map((voice) => (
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
    </>
  );
}

function CachedSpeech() {
  const say = useText();
  const cache = useAtomValue(ttsAudioCacheProvider);
  const [{ data: size = 0 }, measure] = useAtom(cachedSpeechSizeProvider);
  useReloadOnShow(cachedSpeechSizeProvider);
  const clear = async () => {
    await cache.clear();
    measure();
    AppToast.info(texts.cacheCleared);
  };
  return (
    <span className="flex items-center gap-2">
      {say(texts.localCache(size ? formatByteSize(size) : "0 KB"))}
      {size > 0 && (
        <button type="button" onClick={clear} className="min-h-11 px-1 font-bold text-brand">
          {say(texts.clear)}
        </button>
      )}
    </span>
  );
}
