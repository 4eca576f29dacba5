import { type ReactNode, useState } from "react";
import NoCloudIcon from "~icons/material-symbols/cloud-off-outline-rounded";
import CloudIcon from "~icons/material-symbols/cloud-outline";
import NoPhoneIcon from "~icons/material-symbols/mobile-off-outline-rounded";
import PhoneIcon from "~icons/material-symbols/mobile-outline-rounded";
import { useAtomValue } from "../../core/state/atom";
import type { Text } from "../../core/text/Text";
import { useText } from "../../core/ui/useText";
import { SegmentedSwitch } from "../../core/ui/widgets/SegmentedSwitch";
import { SwipePages } from "../../core/ui/widgets/SwipePages";
import { texts } from "./texts";
import { voiceSettingsProvider } from "./voices";

interface VoiceTabsProps {
  systemLabel: Text;
  /** Whether the tabs show how many languages and voices there are. */
  hasCounts?: boolean;
  systemPanel: ReactNode;
  onlinePanel: ReactNode;
  className?: string;
  rowClassName?: string;
}

const tabs = ["system", "online"] as const;

/** Tabs for the phone's own voice and the server's voices. */
export function VoiceTabs({ systemLabel, hasCounts, systemPanel, onlinePanel, ...look }: VoiceTabsProps) {
  const say = useText();
  const { voices, system, isSystemMissing, isOnlineMissing } = useAtomValue(voiceSettingsProvider);
  const [tab, setTab] = useState<(typeof tabs)[number]>("online");
  const countOf = (all: readonly unknown[] = []) =>
    hasCounts && all.length > 0 ? say(texts.count(all.length)) : undefined;
  return (
    <>
      <SegmentedSwitch
        label={say(texts.title)}
        value={tab}
        onChange={setTab}
        options={[
          {
            value: "system",
            label: (
              <TabLabel
                name={say(systemLabel)}
                detail={isSystemMissing ? say(texts.notReady) : countOf(system?.languages)}
              />
            ),
            icon: isSystemMissing ? <NoPhoneIcon /> : <PhoneIcon />,
          },
          {
            value: "online",
            label: <TabLabel name={say(texts.onlineVoices)} detail={countOf(voices)} />,
            icon: isOnlineMissing ? <NoCloudIcon /> : <CloudIcon />,
          },
        ]}
      />
      <SwipePages
        count={tabs.length}
        index={tabs.indexOf(tab)}
        onChange={(index) => setTab(tabs[index]!)}
        {...look}
      >
        {(index) => (tabs[index] === "system" ? systemPanel : onlinePanel)}
      </SwipePages>
    </>
  );
}

function TabLabel({ name, detail }: { name: string; detail?: string }) {
  return (
    <span className="flex min-w-0 flex-wrap items-baseline justify-center gap-x-1.5 leading-tight">
      {name}
      {detail && <span className="font-normal text-muted text-xs tabular-nums">{detail}</span>}
    </span>
  );
}
