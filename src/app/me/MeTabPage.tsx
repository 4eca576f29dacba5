import ChevronIcon from "~icons/material-symbols/chevron-right-rounded";
import ImportIcon from "~icons/material-symbols/download-rounded";
import SettingsIcon from "~icons/material-symbols/settings-outline-rounded";
import { AuthNotifier } from "../../core/net/AuthNotifier";
import { useAtomValue } from "../../core/state/atom";
import { commonTexts } from "../../core/ui/commonTexts";
import { useNavigator } from "../../core/ui/navigator/navigatorProvider";
import { useText } from "../../core/ui/useText";
import { IconButton } from "../../core/ui/widgets/IconButton";
import { Row, RowGroup } from "../../core/ui/widgets/Row";
import { deckImportPage } from "../../features/import/pages";
import { minutesBelowAnHour } from "../../features/stats/figures";
import { homeStatsProvider } from "../../features/stats/homeStatsProvider";
import { statisticsScreen } from "../../features/stats/pages";
import { studyTotalsProvider } from "../../features/stats/studyTotalsProvider";
import { AboutFooter } from "./AboutFooter";
import { Avatar } from "./Avatar";
import { collectionCountsProvider } from "./collectionCountsProvider";
import { FontSizeSelector } from "./FontSizeSelector";
import { MeDataManagementGroup } from "./MeDataManagementGroup";
import { MeLoginPrompt } from "./MeLoginPrompt";
import { MeQuickEntries } from "./MeQuickEntries";
import { accountProfilePage } from "./pages";
import "./MeTabPage.css";
import { EnergyProfileNotifier } from "../../features/economy/EnergyProfileNotifier";
import { LevelCard } from "../../features/economy/LevelCard";
import { settingsPage } from "../settings/pages";
import { ThemeModeSelector } from "./ThemeModeSelector";
import { texts } from "./texts";
import { ValePicture } from "./ValePicture";

export function MeTabPage() {
  const say = useText();
  const navigator = useNavigator();
  const { user } = useAtomValue(AuthNotifier);
  return (
    <div className="h-full overflow-y-auto overscroll-y-contain">
      <header className="relative">
        <ValePicture className="vale h-[min(56vw,256px)] w-full" />
        <IconButton
          icon={<SettingsIcon />}
          label={say(commonTexts.settings)}
          onClick={() => navigator.push(settingsPage)}
          className="absolute top-2.5 right-3 bg-surface/85 shadow-card"
        />
        <h1 className="sr-only">{user?.username ?? say(texts.title)}</h1>
        {user && <AvatarButton name={user.username} onTap={() => navigator.push(accountProfilePage)} />}
        <StudyFiguresCard />
      </header>
      <div className="mx-auto flex max-w-3xl flex-col gap-5 px-4 pt-3 pb-32 *:mb-0">
        {!user && <MeLoginPrompt />}
        <LevelCard />
        <MeDataManagementGroup />
        <ThemeModeSelector />
        <FontSizeSelector />
        <RowGroup title={say(texts.extensions)}>
          <Row
            icon={<ImportIcon />}
            title={say(texts.importPackage)}
            detail={say(texts.importPackageDetail)}
            onTap={() => navigator.push(deckImportPage)}
          />
        </RowGroup>
        <MeQuickEntries />
        <AboutFooter />
      </div>
    </div>
  );
}

function AvatarButton({ name, onTap }: { name: string; onTap: () => void }) {
  const say = useText();
  const { userLevel } = useAtomValue(EnergyProfileNotifier);
  return (
    <button
      type="button"
      onClick={onTap}
      className="absolute bottom-[86px] left-1/2 -translate-x-1/2 rounded-full bg-surface p-1 shadow-card transition duration-150 active:scale-95"
    >
      <Avatar name={name} className="size-[72px] pb-3" />
      <span className="absolute bottom-3.5 left-1/2 -translate-x-1/2 rounded-full bg-brand px-1.5 font-extrabold text-[10px] text-on-brand leading-3.5">
        Lv.{userLevel}
      </span>
      <span className="sr-only">{say(texts.account)}</span>
      <span
        aria-hidden
        className="absolute right-0 bottom-0.5 flex size-5 items-center justify-center rounded-full border-2 border-surface bg-brand text-on-brand text-xs"
      >
        <ChevronIcon />
      </span>
    </button>
  );
}

/** A tap opens the statistics. */
function StudyFiguresCard() {
  const say = useText();
  const navigator = useNavigator();
  const { data: counts } = useAtomValue(collectionCountsProvider);
  const { data: stats } = useAtomValue(homeStatsProvider);
  const { data: totals } = useAtomValue(studyTotalsProvider);
  const hours = totals?.totalStudyHours;
  const minutes = hours === undefined ? undefined : minutesBelowAnHour(hours);
  return (
    // The card starts where the hills end, however large the text is.
    <div className="relative mx-auto -mt-[74px] w-[calc(100%-2rem)] max-w-[46rem] rounded-[1.25rem] bg-surface shadow-card transition duration-150 has-active:scale-98">
      <dl className="grid grid-cols-3 divide-x divide-line py-3.5 pr-5 pl-1">
        <Figure label={say(texts.totalCards)} value={counts?.cards} />
        <Figure label={say(texts.streakDays)} value={stats?.streakDays} />
        <Figure
          label={say(texts.studyTime)}
          value={minutes ?? hours?.toFixed(1)}
          unit={say(minutes === undefined ? texts.hourUnit : texts.minuteUnit)}
        />
      </dl>
      <ChevronIcon className="absolute top-1/2 right-1.5 -translate-y-1/2 text-muted text-xl" />
      <button
        type="button"
        aria-label={say(texts.openStatistics)}
        onClick={() => navigator.push(statisticsScreen)}
        className="absolute inset-0 rounded-[1.25rem]"
      />
    </div>
  );
}

/** Reserves its place while the value is loading. */
function Figure({ label, value, unit }: { label: string; value?: number | string; unit?: string }) {
  return (
    <div className="flex min-w-0 flex-col-reverse items-center justify-end text-center">
      <dt className="text-muted text-xs">{label}</dt>
      <dd className="min-h-[1lh] font-black text-lg tabular-nums">
        {value}{" "}
        {unit && value !== undefined && (
          <span className="whitespace-nowrap font-semibold text-xs">{unit}</span>
        )}
      </dd>
    </div>
  );
}
