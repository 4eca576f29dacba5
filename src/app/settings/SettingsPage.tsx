import { type ReactNode, useEffect, useState } from "react";
import ReviewIcon from "~icons/material-symbols/cached-rounded";
import LanguageIcon from "~icons/material-symbols/language";
import DictationIcon from "~icons/material-symbols/mic-outline-rounded";
import BellIcon from "~icons/material-symbols/notifications-outline-rounded";
import SpeechIcon from "~icons/material-symbols/record-voice-over-outline-rounded";
import ShuffleIcon from "~icons/material-symbols/shuffle-rounded";
import CardsIcon from "~icons/material-symbols/style-outline-rounded";
import SwipeIcon from "~icons/material-symbols/swipe-outline-rounded";
import TimerIcon from "~icons/material-symbols/timer-outline-rounded";
import TapIcon from "~icons/material-symbols/touch-app-outline-rounded";
import { AppLocaleNotifier } from "../../core/state/AppLocaleNotifier";
import { useAtom, useAtomValue, useSetAtom } from "../../core/state/atom";
import type { Text } from "../../core/text/Text";
import { commonTexts } from "../../core/ui/commonTexts";
import { useNavigator } from "../../core/ui/navigator/navigatorProvider";
import { Page } from "../../core/ui/navigator/Page";
import { showChoiceSheet } from "../../core/ui/navigator/showChoiceSheet";
import { useLanguage, useText } from "../../core/ui/useText";
import { Row, RowGroup } from "../../core/ui/widgets/Row";
import { Slider } from "../../core/ui/widgets/Slider";
import { Switch } from "../../core/ui/widgets/Switch";
import { ttsSettingsPage } from "../../features/audio/pages";
import { activeTtsVoiceProvider } from "../../features/audio/speechSettings";
import { onlineVoicesProvider, voiceName } from "../../features/audio/voices";
import { speechRecognitionSettingsPage } from "../../features/dictation/pages";
import { displayName } from "../../features/dictation/sttModels";
import { texts as dictationTexts } from "../../features/dictation/texts";
import { useSttModels } from "../../features/dictation/useSttModels";
import {
  isPreparingReminder,
  pushMessagesProvider,
  setStudyReminderEnabled,
  setStudyReminderTime,
  studyReminderProvider,
} from "../../features/reminder/studyReminder";
import { ReviewOrderNotifier } from "../../features/schedule/ReviewOrder";
import { StudyLimitsNotifier } from "../../features/schedule/StudyLimits";
import { ReviewInteractionModeNotifier } from "../../features/study/ReviewInteractionMode";
import { ReviewTimerNotifier } from "../../features/study/ReviewTimer";
import { belongsOnHomeScreen, showHomeScreenAdvice } from "../start/homeScreenAdvice";
import { ReminderTimeSheet } from "./ReminderTimeSheet";
import { ReviewTimerChips } from "./ReviewTimerChips";
import { texts } from "./texts";

/** Opened by the gear on the Me tab. */
export function SettingsPage() {
  const say = useText();
  return (
    <Page title={say(commonTexts.settings)}>
      <RowGroup title={say(texts.learningSettings)}>
        <ReminderRow />
        <LimitRows />
        <ReviewOrderRow />
      </RowGroup>
      <RowGroup title={say(texts.interaction)}>
        <InteractionModeRow />
        <ReviewTimerRow />
      </RowGroup>
      <RowGroup title={say(texts.languageAndVoice)}>
        <LanguageRow />
        <TextToSpeechRow />
        <SpeechRecognitionRow />
      </RowGroup>
    </Page>
  );
}

function ReminderRow() {
  const say = useText();
  const navigator = useNavigator();
  const { enabled, hour, minute } = useAtomValue(studyReminderProvider);
  const canRemind = useAtomValue(pushMessagesProvider).canReceive();
  const setEnabled = useSetAtom(setStudyReminderEnabled);
  const [isSwitching, setSwitching] = useState(false);
  const isPreparing = useAtomValue(isPreparingReminder);
  const isMissingHomeScreen = !canRemind && belongsOnHomeScreen();
  const setTime = useSetAtom(setStudyReminderTime);
  const time = [hour, minute].map((part) => String(part).padStart(2, "0")).join(":");

  const chooseTime = async () => {
    const chosen = await navigator.showSheet<string>((close) => (
      <ReminderTimeSheet time={time} onClose={close} />
    ));
    if (!chosen) return;
    const [newHour = hour, newMinute = minute] = chosen.split(":").map(Number);
    await setTime({ hour: newHour, minute: newMinute });
  };

  const switchTo = async (next: boolean) => {
    setSwitching(true);
    await setEnabled(next).finally(() => setSwitching(false));
  };

  // Without a connection to their push service, browsers may take many seconds to report the failure.
  const isSwitchingOn = isSwitching && !enabled;
  const detail = isPreparing
    ? texts.preparingReminder
    : isSwitchingOn
      ? texts.switchingReminderOn
      : texts.everyDayAt(time);
  const reason = isMissingHomeScreen ? texts.reminderFromHomeScreen : texts.reminderImpossible;
  const onTap = isMissingHomeScreen
    ? () => showHomeScreenAdvice(navigator)
    : canRemind
      ? chooseTime
      : undefined;

  return (
    <div className="flex items-center pr-4">
      <Row
        icon={<BellIcon />}
        title={say(texts.studyReminder)}
        detail={say(canRemind ? detail : reason)}
        onTap={onTap}
        chevron={false}
      />
      <Switch
        label={say(texts.studyReminder)}
        checked={enabled}
        disabled={!canRemind || isSwitching || isPreparing}
        onChange={switchTo}
      />
    </div>
  );
}

function LimitRows() {
  const [limits, setLimits] = useAtom(StudyLimitsNotifier);
  return (
    <>
      <LimitRow
        icon={<CardsIcon />}
        title={texts.dailyNewLimit}
        range={{ min: 5, max: 100, step: 5 }}
        value={limits.globalNewLimit}
        onChange={(globalNewLimit) => setLimits({ ...limits, globalNewLimit })}
      />
      <LimitRow
        icon={<ReviewIcon />}
        title={texts.dailyReviewLimit}
        range={{ min: 10, max: 500, step: 10 }}
        value={limits.globalReviewLimit}
        onChange={(globalReviewLimit) => setLimits({ ...limits, globalReviewLimit })}
      />
    </>
  );
}

interface LimitRowProps {
  icon: ReactNode;
  title: Text;
  range: { min: number; max: number; step: number };
  value: number;
  onChange: (value: number) => void;
}

function LimitRow({ icon, title, range, value, onChange }: LimitRowProps) {
  const say = useText();
  return (
    <div>
      <Row
        icon={icon}
        title={say(title)}
        value={<span className="font-bold text-brand text-sm tabular-nums">{say(texts.cards(value))}</span>}
      />
      <div className="-mt-2 px-3 pb-1">
        <Slider label={say(title)} {...range} value={value} onChange={onChange} />
      </div>
    </div>
  );
}

function ReviewOrderRow() {
  const say = useText();
  const navigator = useNavigator();
  const [order, setOrder] = useAtom(ReviewOrderNotifier);
  const choose = async () => {
    const chosen = await showChoiceSheet(navigator, {
      title: texts.switchReviewOrder,
      selected: order,
      options: [
        { value: "dueDate", title: texts.byDueDate, detail: texts.byDueDateExplained },
        { value: "random", title: texts.randomized, detail: texts.randomizedExplained },
      ],
    });
    if (chosen) setOrder(chosen);
  };
  return (
    <Row
      icon={<ShuffleIcon />}
      title={say(texts.reviewOrder)}
      detail={say(order === "random" ? texts.randomized : texts.byDueDate)}
      onTap={choose}
    />
  );
}

function InteractionModeRow() {
  const say = useText();
  const navigator = useNavigator();
  const [mode, setMode] = useAtom(ReviewInteractionModeNotifier);
  const isSwipe = mode === "swipe";
  const choose = async () => {
    const chosen = await showChoiceSheet(navigator, {
      title: texts.selectInteractionMode,
      selected: mode,
      options: [
        { value: "swipe", title: texts.swipe, detail: texts.swipeExplained },
        { value: "tap", title: texts.tap, detail: texts.tapExplained },
      ],
    });
    if (chosen) setMode(chosen);
  };
  return (
    <Row
      icon={isSwipe ? <SwipeIcon /> : <TapIcon />}
      title={say(texts.interactionMode)}
      detail={say(isSwipe ? texts.swipeDetail : texts.tapDetail)}
      value={say(isSwipe ? texts.swipe : texts.tap)}
      onTap={choose}
    />
  );
}

function ReviewTimerRow() {
  const say = useText();
  const [seconds, setSeconds] = useAtom(ReviewTimerNotifier);
  return (
    <div>
      <Row icon={<TimerIcon />} title={say(texts.reviewTimer)} detail={say(texts.reviewTimerDetail)} />
      <ReviewTimerChips seconds={seconds} onChange={setSeconds} />
    </div>
  );
}

const languages = {
  system: { title: texts.systemDefault, detail: texts.systemDefaultDetail, locale: undefined },
  zh: { title: texts.simplifiedChinese, detail: texts.simplifiedChineseDetail, locale: "zh-CN" },
  en: { title: texts.english, detail: texts.englishDetail, locale: "en-US" },
} as const;
type LanguageChoice = keyof typeof languages;

const isLanguageChoice = (code: string): code is LanguageChoice => code in languages;

function LanguageRow() {
  const say = useText();
  const navigator = useNavigator();
  const [locale, setLocale] = useAtom(AppLocaleNotifier);
  const code = locale?.language ?? "system";
  const selected = isLanguageChoice(code) ? code : undefined;
  const choose = async () => {
    const chosen = await showChoiceSheet(navigator, {
      title: texts.selectLanguage,
      selected,
      options: (Object.keys(languages) as LanguageChoice[]).map((value) => ({
        value,
        ...languages[value],
      })),
    });
    if (!chosen) return;
    const tag = languages[chosen].locale;
    setLocale(tag ? new Intl.Locale(tag) : undefined);
  };
  return (
    <Row
      icon={<LanguageIcon />}
      title={say(texts.language)}
      detail={say(locale ? texts.languageChosen : texts.languageOfSystem)}
      value={selected ? say(languages[selected].title) : locale?.toString()}
      onTap={choose}
    />
  );
}

function TextToSpeechRow() {
  const say = useText();
  const language = useLanguage();
  const navigator = useNavigator();
  const vcn = useAtomValue(activeTtsVoiceProvider);
  const { data: voices, isLoading } = useAtomValue(onlineVoicesProvider);
  const voice = voices?.find((one) => one.vcn === vcn);
  const [shortName] = voice ? voiceName(voice, language).split(" ") : [];
  return (
    <Row
      icon={<SpeechIcon />}
      title={say(texts.textToSpeech)}
      detail={say(texts.textToSpeechDetail)}
      value={shortName ?? (isLoading ? undefined : say(texts.noOnlineVoices))}
      onTap={() => navigator.push(ttsSettingsPage)}
    />
  );
}

function SpeechRecognitionRow() {
  const say = useText();
  const language = useLanguage();
  const navigator = useNavigator();
  const { manager, state } = useSttModels();
  const [hasReadDevice, setHasReadDevice] = useState(false);
  useEffect(() => void manager.readDevice().then(() => setHasReadDevice(true)), [manager]);
  const model = state.models.find(({ model_code }) => model_code === state.activeCode);
  return (
    <Row
      icon={<DictationIcon />}
      title={say(dictationTexts.settings)}
      detail={say(dictationTexts.settingsDetail)}
      value={model ? displayName(model, language) : hasReadDevice ? say(texts.noSpeechModel) : undefined}
      onTap={() => navigator.push(speechRecognitionSettingsPage)}
    />
  );
}
