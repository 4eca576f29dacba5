import { useEffect, useMemo, useRef, useState } from "react";
import CloseIcon from "~icons/material-symbols/close-rounded";
import HelpIcon from "~icons/material-symbols/help-outline-rounded";
import { ankiCard } from "../../../core/db/AnkiCard";
import { ankiNote } from "../../../core/db/AnkiNote";
import { type CardId, defaultDeckId, type NoteId } from "../../../core/db/ids";
import { StockKind } from "../../../core/db/notetypes/AnkiNotetype";
import { stockNotetypeForKind } from "../../../core/db/setup/buildStockNotetypes";
import { useSetAtom } from "../../../core/state/atom";
import { OnboardingCompletedNotifier } from "../../../core/state/OnboardingCompletedNotifier";
import type { Language, Text } from "../../../core/text/Text";
import { blockDoubleTap } from "../../../core/ui/doubleTap";
import { takeLostFocus } from "../../../core/ui/navigator/focusTitle";
import { useNavigator } from "../../../core/ui/navigator/navigatorProvider";
import { useLanguage, useText } from "../../../core/ui/useText";
import { Button } from "../../../core/ui/widgets/Button";
import { DialogBox } from "../../../core/ui/widgets/DialogBox";
import { IconButton } from "../../../core/ui/widgets/IconButton";
import { DailyCardItem } from "../../cards/DailyCardItem";
import { guideOffered } from "../guideOffered";
import { GuideStepDots } from "./GuideStepDots";
import { guideSampleFields } from "./guideSampleCard";
import "./guide.css";
import { OnboardingSwipeCard } from "./OnboardingSwipeCard";
import { texts } from "./texts";

interface GuidePill {
  text: Text;
  hint?: Text;
  tone: string;
  place: string;
  /** During a drag, only the pill for its direction is visible. */
  drag?: "left" | "right" | "up" | "down";
}

interface GuideStep {
  title: Text;
  hint: Text;
  /** The instruction below the card. */
  task: Text;
  /** The gesture that the animated finger shows. */
  gesture: "tap" | "sideways" | "upDown";
  pills: readonly GuidePill[];
  axis?: "x" | "y";
}

const inTheMiddle = "left-1/2 -translate-x-1/2";
const tapPill = (text: Text): GuidePill => ({
  text,
  tone: "bg-brand text-on-brand",
  place: `bottom-[8%] ${inTheMiddle}`,
});

const steps: readonly GuideStep[] = [
  {
    title: texts.frontTitle,
    hint: texts.frontHint,
    task: texts.flipTask,
    gesture: "tap",
    pills: [tapPill(texts.tapToFlip)],
  },
  {
    title: texts.flipTitle,
    hint: texts.flipHint,
    task: texts.flipBackTask,
    gesture: "tap",
    pills: [tapPill(texts.tapAgain)],
  },
  {
    title: texts.sidewaysTitle,
    hint: texts.sidewaysHint,
    task: texts.sidewaysTask,
    gesture: "sideways",
    axis: "x",
    pills: [
      {
        text: texts.forgot,
        hint: texts.swipeLeft,
        tone: "bg-danger-soft text-danger",
        place: "top-[62%] left-4",
        drag: "left",
      },
      {
        text: texts.remembered,
        hint: texts.swipeRight,
        tone: "bg-success-soft text-success",
        place: "top-[62%] right-4",
        drag: "right",
      },
    ],
  },
  {
    title: texts.upDownTitle,
    hint: texts.upDownHint,
    task: texts.upDownTask,
    gesture: "upDown",
    axis: "y",
    pills: [
      {
        text: texts.hard,
        hint: texts.swipeUp,
        tone: "bg-warning-soft text-warning",
        place: `top-[10%] ${inTheMiddle}`,
        drag: "up",
      },
      {
        text: texts.easy,
        hint: texts.swipeDown,
        tone: "bg-brand-soft text-brand",
        place: `top-[76%] ${inTheMiddle}`,
        drag: "down",
      },
    ],
  },
];

const levels = [
  { emoji: "😊", label: texts.mastered, tone: "text-success" },
  { emoji: "😐", label: texts.vague, tone: "text-warning" },
  { emoji: "😢", label: texts.relearn, tone: "text-danger" },
];

/** The card has flipped by then. */
const afterFlipMs = 700;

/** Teaches the study gestures on a sample card, in four steps. */
export function StudyQuickGuide() {
  const say = useText();
  const language = useLanguage();
  const navigator = useNavigator();
  const completeOnboarding = useSetAtom(OnboardingCompletedNotifier);
  const stopOffering = useSetAtom(guideOffered);
  const [step, setStep] = useState(0);
  const [isFlipped, setFlipped] = useState(false);
  const [isSheetOpen, setSheetOpen] = useState(false);
  const item = useMemo(() => guideItem(language), [language]);
  const stage = useRef<HTMLDivElement>(null);
  const advance = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(advance.current), []);

  const finish = () => {
    completeOnboarding(true);
    stopOffering(true);
    navigator.back();
  };
  const goToStep = (next: number) => {
    clearTimeout(advance.current);
    if (next >= steps.length) {
      finish();
      return;
    }
    setStep(Math.max(0, next));
    setFlipped(next === 1);
    // A double tap on "Next" would skip a step.
    blockDoubleTap();
  };
  const turn = () => {
    const becomesFlipped = !isFlipped;
    setFlipped(becomesFlipped);
    // The first step asks for the back, the second for the front again.
    if (step < 2 && becomesFlipped === (step === 0)) {
      clearTimeout(advance.current);
      advance.current = setTimeout(() => goToStep(step + 1), afterFlipMs);
    }
  };

  const showSheet = async () => {
    setSheetOpen(true);
    await navigator.showDialog((close) => <QuickGuideSheet onClose={close} />);
    setSheetOpen(false);
  };

  const { title, hint, task, gesture, pills, axis } = steps[step]!;
  // The list of gestures starts with the tap. While it is open, the title of the first step matches that.
  const isListed = isSheetOpen && step === 0;
  return (
    <main className="flex h-full flex-col bg-page pt-[env(safe-area-inset-top)]">
      <header className="flex min-h-13 shrink-0 items-center justify-between px-2">
        <IconButton icon={<CloseIcon />} label={say(texts.gotIt)} onClick={finish} />
        <IconButton icon={<HelpIcon />} label={say(texts.showAll)} onClick={showSheet} />
      </header>
      <div key={step} aria-live="polite" className="shrink-0 animate-[guide-text_300ms] px-6 text-center">
        <h1 ref={takeLostFocus} className="text-balance font-bold text-xl">
          {say(isListed ? texts.frontSheetTitle : title)}
        </h1>
        <p className="mt-1.5 text-sm text-muted">{say(isListed ? texts.frontSheetHint : hint)}</p>
      </div>
      <div ref={stage} className="relative mx-auto min-h-0 w-full max-w-96 flex-1 px-8 pt-5 pb-3">
        <OnboardingSwipeCard
          key={axis ?? "turning"}
          item={item}
          isFlipped={isFlipped}
          onTap={turn}
          axis={axis}
          progressIn={stage}
          onThrown={() => goToStep(step + 1)}
        />
        <div
          key={step}
          aria-hidden
          className={`guide-demo guide-${gesture} pointer-events-none absolute inset-0`}
        >
          {/* Below the card's text, where there is free space. */}
          <span className={`absolute left-1/2 ${gesture === "upDown" ? "top-1/2" : "top-[74%]"}`}>
            <span className="guide-ring absolute -mt-7 -ml-7 size-15 rounded-full border-3 border-brand" />
            <span className="guide-finger absolute -mt-4 -ml-6 text-[3rem] leading-none">👆</span>
          </span>
          {pills.map(({ text, hint, tone, place, drag }) => (
            <span
              key={text.en}
              data-drag={drag}
              className={`guide-pill absolute whitespace-nowrap rounded-full px-4 py-1.5 text-center shadow-md ${tone} ${place}`}
            >
              <span className="block font-bold text-base">{say(text)}</span>
              {hint && <span className="block text-xs">{say(hint)}</span>}
            </span>
          ))}
        </div>
      </div>
      <p className="mb-2 shrink-0 px-6 text-center font-semibold text-brand text-sm">{say(task)}</p>
      {step === steps.length - 1 && (
        <ul className="mx-6 mb-3 flex shrink-0 justify-around rounded-2xl bg-surface py-2.5">
          {levels.map(({ emoji, label, tone }) => (
            <li
              key={label.en}
              className="flex flex-col items-center gap-x-1.5 [@media(max-height:40rem)]:flex-row"
            >
              <span className="text-2xl">{emoji}</span>
              <span className={`font-bold text-xs ${tone}`}>{say(label)}</span>
            </li>
          ))}
        </ul>
      )}
      <GuideStepDots count={steps.length} step={step} onStep={goToStep} />
      <footer className="flex shrink-0 items-center justify-between px-6 pt-2 pb-[max(1rem,env(safe-area-inset-bottom))]">
        {step > 0 ? (
          <Button kind="quiet" onClick={() => goToStep(step - 1)}>
            {say(texts.previous)}
          </Button>
        ) : (
          <span />
        )}
        <Button onClick={() => goToStep(step + 1)}>
          {say(step === steps.length - 1 ? texts.start : texts.next)}
        </Button>
      </footer>
    </main>
  );
}

const gestures = [
  { emoji: "👆", title: texts.tapToFlip, hint: texts.tapHint },
  { emoji: "👈 👉", title: texts.swipeSideways, hint: texts.swipeSidewaysHint },
  { emoji: "👆 👇", title: texts.swipeUpDown, hint: texts.swipeUpDownHint },
];

/** Lists all gestures. */
function QuickGuideSheet({ onClose }: { onClose: () => void }) {
  const say = useText();
  return (
    <DialogBox
      title={`💡 ${say(texts.title)}`}
      actions={<Button onClick={onClose}>{say(texts.gotIt)}</Button>}
    >
      <ul className="mt-4 flex flex-col gap-2.5">
        {gestures.map(({ emoji, title, hint }) => (
          <li key={title.en} className="flex items-center gap-3 rounded-2xl bg-raised p-3">
            <span className="w-13 shrink-0 text-center text-lg">{emoji}</span>
            <span>
              <span className="block font-bold text-ink text-base">{say(title)}</span>
              <span className="text-sm">{say(hint)}</span>
            </span>
          </li>
        ))}
      </ul>
    </DialogBox>
  );
}

function guideItem(language: Language): DailyCardItem {
  const notetype = stockNotetypeForKind(StockKind.basic);
  const flds = [...guideSampleFields(language).values()];
  const note = ankiNote({ id: 1 as NoteId, guid: "sample_guid", mid: notetype.id, flds });
  const card = ankiCard({ id: 1 as CardId, nid: note.id, did: defaultDeckId, ord: 0, factor: 0 });
  return new DailyCardItem({ card, note, notetype });
}
