/*
 * Shows the voice settings: a title with the current mode, and tabs for the phone's own voice and
 * for the online voices. Title and local panel do not pass the mode to each other, but read it
 * from the same provider, so a button in the panel changes the badge as well. Each choice takes
 * effect at once, and closing the sheet neither confirms nor reverts anything. What is known about
 * the phone's voice comes from `voiceSettingsProvider`, which the refresh button loads again.
 */
import ReadyIcon from "~icons/material-symbols/check-circle-rounded";
import CheckIcon from "~icons/material-symbols/check-rounded";
import CloseIcon from "~icons/material-symbols/close-rounded";
import VoiceIcon from "~icons/material-symbols/record-voice-over-outline-rounded";
import RefreshIcon from "~icons/material-symbols/refresh-rounded";
import WarningIcon from "~icons/material-symbols/warning-outline-rounded";
import { useAtom, useAtomValue, useSetAtom } from "../../core/state/atom";
import { AppToast } from "../../core/ui/AppToast";
import { commonTexts } from "../../core/ui/commonTexts";
import type { Navigator } from "../../core/ui/navigator/Navigator";
import { useText } from "../../core/ui/useText";
import { Button } from "../../core/ui/widgets/Button";
import { Card } from "../../core/ui/widgets/Card";
import { Chip } from "../../core/ui/widgets/Chip";
import { IconButton } from "../../core/ui/widgets/IconButton";
import { Sheet } from "../../core/ui/widgets/Sheet";
import { ListSkeleton } from "../../core/ui/widgets/Skeleton";
import { engineName } from "./engineName";
import { InfoRow } from "./InfoRow";
import { OnlineVoices } from "./OnlineVoices";
import { SystemVoicePreview } from "./SystemVoicePreview";
import { ttsChannelModeProvider } from "./speechSettings";
import { texts } from "./texts";
import { VoiceTabs } from "./VoiceTabs";
import { voiceSettingsProvider } from "./voices";

/** Opens the voice settings above the current page. */
export const showVoiceSettingsSheet = (navigator: Navigator): Promise<void> =>
  navigator.showSheet((close) => <VoiceSettingsSheet onClose={close} />);

/**
 * Has an entry for each `TtsChannelMode`. A mode added there without an entry here fails the type
 * check at `modes[mode]`. `as const` keeps the tones as literals.
 */
const modes = {
  auto: { badge: texts.autoBadge, line: texts.autoLine, tone: "brand" },
  online: { badge: texts.onlineBadge, line: texts.onlineLine, tone: "brand" },
  system: { badge: texts.systemBadge, line: texts.systemLine, tone: "teal" },
} as const;

function VoiceSettingsSheet({ onClose }: { onClose: () => void }) {
  const say = useText();
  const refreshVoices = useSetAtom(voiceSettingsProvider);
  // Matters only in the mode `auto`, where it replaces the line below the title. The badge stays
  // the same.
  const { isPhoneFirst } = useAtomValue(voiceSettingsProvider);
  const mode = useAtomValue(ttsChannelModeProvider);
  const { badge, line, tone } = modes[mode];
  // Does not wait for the result: the message says that the refresh has begun, not that it has
  // succeeded.
  const refresh = () => {
    refreshVoices();
    AppToast.info(texts.refreshing);
  };
  return (
    <Sheet
      title={
        <span className="@container block">
          <span className="flex items-center gap-3">
            <span className="@max-[18rem]:hidden flex size-11 shrink-0 items-center justify-center rounded-2xl bg-brand-soft text-2xl text-brand">
              <VoiceIcon />
            </span>
            <span className="flex min-w-0 flex-1 flex-wrap items-center gap-x-2 leading-tight">
              {say(texts.voiceSettings)}
              <Chip tone={tone}>{say(badge)}</Chip>
            </span>
            <span className="-mr-2 flex">
              <IconButton icon={<RefreshIcon />} label={say(texts.refreshEngine)} onClick={refresh} />
              <IconButton icon={<CloseIcon />} label={say(commonTexts.close)} onClick={onClose} />
            </span>
          </span>
          <span className="mt-1.5 block font-normal text-muted text-sm">
            {say(mode === "auto" && isPhoneFirst ? texts.phoneFirstExplained : line)}
          </span>
        </span>
      }
    >
      <VoiceTabs
        systemLabel={texts.localSystem}
        // Title and tabs stay in place while the voices scroll.
        rowClassName="-mx-4 -mb-5 h-[calc(clamp(33.75rem,82dvh,47.5rem)-9.5rem)]"
        className="overflow-y-auto overscroll-y-contain px-4 pt-4 pb-5"
        systemPanel={<LocalVoicePanel />}
        onlinePanel={
          <OnlineVoices
            words={{
              voiceChosen: texts.voiceChosen,
              noMatch: texts.noVoiceForLanguage,
              cacheCleared: texts.localCacheCleared,
            }}
          />
        }
      />
    </Sheet>
  );
}

/** Shows whether the phone has a voice of its own, and can select it. */
function LocalVoicePanel() {
  // All hooks must stay above the early return for the skeleton, because React needs them in the
  // same order on each render.
  const say = useText();
  const { system, isSystemMissing } = useAtomValue(voiceSettingsProvider);
  const [mode, setMode] = useAtom(ttsChannelModeProvider);
  // No data about the phone's voice is there yet. This differs from `isSystemMissing`, which is a
  // result and gets a warning below.
  if (!system) return <ListSkeleton rows={2} />;
  // True only if the learner wants nothing but the phone's voice. In `auto`, the phone may speak
  // too, but the button must stay available to exclude the server.
  const usesDevice = mode === "system";
  // Title, line and detail are chosen together, so that they cannot contradict each other.
  const state = isSystemMissing
    ? { title: texts.deviceMissing, line: texts.deviceMissingLine, detail: texts.deviceMissingDetail }
    : { title: texts.deviceReady, line: texts.deviceReadyLine, detail: texts.deviceReadyDetail };
  return (
    <div className="flex flex-col gap-3">
      <Card>
        <div className="flex items-center gap-3">
          {isSystemMissing ? (
            <WarningIcon className="shrink-0 text-2xl text-warning" />
          ) : (
            <ReadyIcon className="shrink-0 text-2xl text-success" />
          )}
          <div>
            <p className="font-semibold text-base">{say(state.title)}</p>
            <p className="text-muted text-sm">{say(state.line)}</p>
          </div>
        </div>
        <p className="mt-3 text-muted text-sm">{say(state.detail)}</p>
        {!isSystemMissing && (
          <dl className="mt-3 flex flex-col gap-1 border-line/60 border-t pt-3 text-muted text-sm">
            <InfoRow title={say(texts.engineFound)} value={say(engineName(system.engine))} />
            <InfoRow
              title={say(texts.languageCount)}
              value={say(texts.systemLanguages(system.languages.length))}
            />
          </dl>
        )}
      </Card>
      <SystemVoicePreview
        labels={{ zh: texts.tryChinese, en: texts.tryEnglish }}
        disabled={isSystemMissing}
      />
      <Button
        wide
        disabled={usesDevice || isSystemMissing}
        icon={usesDevice && <CheckIcon className="text-lg" />}
        onClick={() => {
          // Can be reached only while the phone has a voice, as the button is disabled otherwise.
          // If the voice is reported missing later, the handler from `connectSpeech` sets the mode
          // back to `auto`.
          setMode("system");
          AppToast.info(texts.switchedToDevice);
        }}
      >
        {say(usesDevice ? texts.usesDevice : isSystemMissing ? texts.deviceUnavailable : texts.useDeviceOnly)}
      </Button>
      <Button
        kind="quiet"
        onClick={() => {
          // This button is never disabled, so a learner whose phone has no voice can still leave
          // the mode `system`. If the mode is `auto` already, only the message appears.
          setMode("auto");
          AppToast.info(texts.autoRestored);
        }}
      >
        {say(texts.restoreAuto)}
      </Button>
    </div>
  );
}
