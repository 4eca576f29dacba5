import type { ReactNode } from "react";
import SmartIcon from "~icons/material-symbols/auto-awesome-outline-rounded";
import ReadyIcon from "~icons/material-symbols/check-circle-rounded";
import CloudIcon from "~icons/material-symbols/cloud-outline";
import NoPhoneIcon from "~icons/material-symbols/mobile-off-outline-rounded";
import PhoneIcon from "~icons/material-symbols/mobile-outline-rounded";
import RefreshIcon from "~icons/material-symbols/refresh-rounded";
import { useAtom, useAtomValue, useSetAtom } from "../../core/state/atom";
import type { Text } from "../../core/text/Text";
import { AppToast } from "../../core/ui/AppToast";
import { classes } from "../../core/ui/classes";
import { useNavigator } from "../../core/ui/navigator/navigatorProvider";
import { Page } from "../../core/ui/navigator/Page";
import { useText } from "../../core/ui/useText";
import { Button } from "../../core/ui/widgets/Button";
import { Card } from "../../core/ui/widgets/Card";
import { DialogBox } from "../../core/ui/widgets/DialogBox";
import { EmptyState } from "../../core/ui/widgets/EmptyState";
import { IconButton } from "../../core/ui/widgets/IconButton";
import { ListSkeleton } from "../../core/ui/widgets/Skeleton";
import { engineName } from "./engineName";
import { InfoRow } from "./InfoRow";
import { OnlineVoices } from "./OnlineVoices";
import { SystemVoicePreview } from "./SystemVoicePreview";
import { type TtsChannelMode, ttsChannelModeProvider } from "./speechSettings";
import { texts } from "./texts";
import { VoiceTabs } from "./VoiceTabs";
import { voiceSettingsProvider } from "./voices";

/** Settings for reading aloud, with a server voice or the phone's own. */
export function TtsSettingsPage() {
  const say = useText();
  const refresh = useSetAtom(voiceSettingsProvider);
  return (
    <Page
      title={say(texts.title)}
      actions={<IconButton icon={<RefreshIcon />} label={say(texts.refresh)} onClick={refresh} />}
    >
      <SpeechMode />
      <VoiceTabs
        systemLabel={texts.systemVoice}
        hasCounts
        // The page is only as long as the visible tab.
        rowClassName="-mx-4 min-h-[50dvh] items-start overflow-y-hidden"
        className="px-4 pt-4 pb-3 inert:h-0"
        systemPanel={<SystemVoicePanel />}
        onlinePanel={
          <OnlineVoices
            words={{
              count: texts.voicePacks,
              voiceChosen: texts.switchedTo,
              noMatch: texts.noMatch,
              cacheCleared: texts.cacheCleared,
            }}
          />
        }
      />
    </Page>
  );
}

const modes = [
  { mode: "auto", label: texts.auto, detail: texts.autoExplained, Icon: SmartIcon },
  { mode: "online", label: texts.online, detail: texts.onlineExplained, Icon: CloudIcon },
  { mode: "system", label: texts.system, detail: texts.systemExplained, Icon: PhoneIcon },
] as const satisfies readonly { mode: TtsChannelMode; [more: string]: unknown }[];

function SpeechMode() {
  const say = useText();
  const { isOnlineMissing, isSystemMissing, isPhoneFirst } = useAtomValue(voiceSettingsProvider);
  const showGuide = useGuide();
  const [selectedMode, selectMode] = useAtom(ttsChannelModeProvider);
  const isMissing: Record<TtsChannelMode, boolean> = {
    auto: false,
    online: isOnlineMissing,
    system: isSystemMissing,
  };
  const tap = (mode: TtsChannelMode) => {
    if (!isMissing[mode]) selectMode(mode);
    else if (mode === "online") AppToast.info(texts.onlineUnavailable);
    else showGuide();
  };
  const explanation =
    selectedMode === "auto" && isPhoneFirst
      ? texts.phoneFirstExplained
      : modes.find(({ mode }) => mode === selectedMode)!.detail;
  const problem = selectedMode === "system" ? texts.systemUnavailable : texts.checkConnection;
  return (
    <section className="mb-5">
      <h2 className="mb-2 px-1 font-bold text-muted text-sm">{say(texts.speechMode)}</h2>
      <div className="flex gap-2.5">
        {modes.map(({ mode, label, Icon }) => (
          <TtsChannelOptionTile
            key={mode}
            icon={<Icon />}
            label={label}
            selected={mode === selectedMode}
            isUnavailable={isMissing[mode]}
            onTap={() => tap(mode)}
          />
        ))}
      </div>
      <p className="mt-2.5 px-1 text-muted text-sm">
        {say(isMissing[selectedMode] ? problem : explanation)}
        {selectedMode === "system" && isSystemMissing && (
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

/** Returns a function that shows where to turn on the phone's own voice. */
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

function SystemVoicePanel() {
  const say = useText();
  const showGuide = useGuide();
  const { system, isSystemMissing } = useAtomValue(voiceSettingsProvider);
  if (!system) return <ListSkeleton rows={1} />;
  if (isSystemMissing) {
    return (
      <EmptyState
        icon={<NoPhoneIcon />}
        title={say(texts.systemMissing)}
        // Each fact gets its own line. With large text, the dot between them would end the first line.
        body={say(texts.systemMissingDetail)
          .split(" · ")
          .map((fact) => (
            <span key={fact} className="block">
              {fact}
            </span>
          ))}
        action={
          <Button kind="secondary" onClick={showGuide}>
            {say(texts.howToEnable)}
          </Button>
        }
      />
    );
  }
  return (
    <Card>
      <div className="mb-4 flex items-center gap-3">
        <ReadyIcon className="shrink-0 text-2xl text-success" />
        <div>
          <p className="font-semibold text-base">{say(texts.systemReady)}</p>
          <p className="text-muted text-sm">
            {say(texts.engineWithLanguages(engineName(system.engine), system.languages.length))}
          </p>
        </div>
      </div>
      <SystemVoicePreview labels={{ zh: texts.chinese, en: texts.english }} />
    </Card>
  );
}
