import { useEffect, useMemo, useRef, useState } from "react";
import CloseIcon from "~icons/material-symbols/close-rounded";
import HelpIcon from "~icons/material-symbols/help-outline-rounded";
import { ankiCard } from "../../core/db/AnkiCard";
import { type AnkiNote, noteFromFlds } from "../../core/db/AnkiNote";
import { StockKind } from "../../core/db/AnkiNotetype";
import { stockNotetypeForKind } from "../../core/db/buildStockNotetypes";
import { type CardId, defaultDeckId, type NoteId } from "../../core/db/ids";
import { useSetAtom } from "../../core/state/atom";
import { OnboardingCompletedNotifier } from "../../core/state/OnboardingCompletedNotifier";
import type { Language, Text } from "../../core/text/Text";
import { useNavigator } from "../../core/ui/navigatorProvider";
import { useLanguage, useText } from "../../core/ui/useText";
import { Button } from "../../core/ui/widgets/Button";
import { DialogBox } from "../../core/ui/widgets/DialogBox";
import { IconButton } from "../../core/ui/widgets/IconButton";
import { guideSampleFields } from "../anki/domain/render/view/guideSampleCard";
import { DailyCardItem } from "./DailyCardItem";
import "./guide.css";
import { guideTexts } from "./guideTexts";
import { OnboardingSwipeCard } from "./OnboardingSwipeCard";

interface GuideStep {
  title: Text;
  hint: Text;
  /** What the finger shows, and what stands beside it. */
  gesture: "tap" | "sideways" | "upDown";
  pills: readonly { text: Text; tone: string; place: string; drag?: string }[];
  axis?: "x" | "y";
}

const steps: readonly GuideStep[] = [
  {
    title: guideTexts.frontTitle,
    hint: guideTexts.frontHint,
    gesture: "tap",
    pills: [
      {
        text: guideTexts.tapToFlip,
        tone: "bg-brand text-on-brand",
        place: "top-[62%] left-1/2 -translate-x-1/2",
      },
    ],
  },
  {
    title: guideTexts.flipTitle,
    hint: guideTexts.flipHint,
    gesture: "tap",
    pills: [
      {
        text: guideTexts.tapAgain,
        tone: "bg-brand text-on-brand",
        place: "top-[62%] left-1/2 -translate-x-1/2",
      },
    ],
  },
  {
    title: guideTexts.sidewaysTitle,
    hint: guideTexts.sidewaysHint,
    gesture: "sideways",
    axis: "x",
    pills: [
      {
        text: guideTexts.forgot,
        tone: "bg-danger-soft text-danger",
        place: "top-[62%] left-4",
        drag: "--drag-left",
      },
      {
        text: guideTexts.remembered,
        tone: "bg-success-soft text-success",
        place: "top-[62%] right-4",
        drag: "--drag-right",
      },
    ],
  },
  {
    title: guideTexts.upDownTitle,
    hint: guideTexts.upDownHint,
    gesture: "upDown",
    axis: "y",
    pills: [
      {
        text: guideTexts.hard,
        tone: "bg-warning-soft text-warning",
        place: "top-[16%] left-1/2 -translate-x-1/2",
        drag: "--drag-up",
      },
      {
        text: guideTexts.easy,
        tone: "bg-brand-soft text-brand",
        place: "top-[76%] left-1/2 -translate-x-1/2",
        drag: "--drag-down",
      },
    ],
  },
];

const levels = [
  { emoji: "😊", label: guideTexts.mastered, tone: "text-success" },
  { emoji: "😐", label: guideTexts.vague, tone: "text-warning" },
  { emoji: "😢", label: guideTexts.relearn, tone: "text-danger" },
];

/** Once the card has turned. */
const afterFlipMs = 700;

/** Teaches the study gestures on a card of its own, in four steps. */
export function StudyQuickGuide() {
  const say = useText();
  const language = useLanguage();
  const navigator = useNavigator();
  const completeOnboarding = useSetAtom(OnboardingCompletedNotifier);
  const [step, setStep] = useState(0);
  const [isFlipped, setFlipped] = useState(false);
  const item = useMemo(() => guideItem(language), [language]);
  const advance = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(advance.current), []);

  const finish = () => {
    completeOnboarding(true);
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

  const { title, hint, gesture, pills, axis } = steps[step]!;
  return (
    <div className="flex h-full flex-col bg-page pt-[env(safe-area-inset-top)]">
      <header className="flex min-h-13 shrink-0 items-center justify-between px-2">
        <IconButton icon={<CloseIcon />} label={say(guideTexts.gotIt)} onClick={finish} />
        <IconButton
          icon={<HelpIcon />}
          label={say(guideTexts.showAll)}
          onClick={() => navigator.showDialog((close) => <QuickGuideSheet onClose={close} />)}
        />
      </header>
      <div key={step} aria-live="polite" className="shrink-0 animate-[guide-text_300ms] px-6 text-center">
        <h1 className="font-bold text-xl">{say(title)}</h1>
        <p className="mt-1.5 text-md text-muted">{say(hint)}</p>
      </div>
      <main className="relative mx-auto min-h-0 w-full max-w-96 flex-1 px-8 py-5">
        <OnboardingSwipeCard
          key={axis ?? "turning"}
          item={item}
          isFlipped={isFlipped}
          onTap={turn}
          axis={axis}
          onThrown={() => goToStep(step + 1)}
        />
        <div
          key={step}
          aria-hidden
          className={`guide-demo guide-${gesture} pointer-events-none absolute inset-0`}
        >
          {pills.map(({ text, tone, place }) => (
            <span
              key={text.en}
              className={`guide-pill absolute whitespace-nowrap rounded-full px-3.5 py-2 font-bold text-base shadow-md ${tone} ${place}`}
            >
              {say(text)}
            </span>
          ))}
          <span className="guide-ring absolute top-1/2 left-1/2 -mt-7 -ml-7 size-15 rounded-full border-3 border-brand" />
          <span className="guide-finger absolute top-1/2 left-1/2 -mt-4 -ml-6 text-[3rem] leading-none">
            👆
          </span>
        </div>
      </main>
      {step === steps.length - 1 && (
        <ul className="mx-6 mb-3 flex shrink-0 justify-around rounded-2xl bg-surface py-2.5">
          {levels.map(({ emoji, label, tone }) => (
            <li key={label.en} className="text-center">
              <span className="block text-2xl">{emoji}</span>
              <span className={`font-bold text-xs ${tone}`}>{say(label)}</span>
            </li>
          ))}
        </ul>
      )}
      <div className="flex shrink-0 justify-center gap-1">
        {steps.map((each, index) => (
          <button
            key={each.title.en}
            type="button"
            aria-label={say(guideTexts.step(index + 1))}
            aria-current={index === step ? "step" : undefined}
            onClick={() => goToStep(index)}
            className="flex h-8 items-center px-1"
          >
            <span className={`h-2 rounded-full ${index === step ? "w-6 bg-brand" : "w-2 bg-line"}`} />
          </button>
        ))}
      </div>
      <footer className="flex shrink-0 items-center justify-between px-6 pt-2 pb-[max(1rem,env(safe-area-inset-bottom))]">
        {step > 0 ? (
          <Button kind="quiet" onClick={() => goToStep(step - 1)}>
            {say(guideTexts.previous)}
          </Button>
        ) : (
          <span />
        )}
        <Button onClick={() => goToStep(step + 1)}>
          {say(step === steps.length - 1 ? guideTexts.start : guideTexts.next)}
        </Button>
      </footer>
    </div>
  );
}

const gestures = [
  { emoji: "👆", title: guideTexts.tapToFlip, hint: guideTexts.tapHint },
  { emoji: "👈 👉", title: guideTexts.swipeSideways, hint: guideTexts.swipeSidewaysHint },
  { emoji: "👆 👇", title: guideTexts.swipeUpDown, hint: guideTexts.swipeUpDownHint },
];

/** All gestures at a glance. */
function QuickGuideSheet({ onClose }: { onClose: () => void }) {
  const say = useText();
  return (
    <DialogBox
      title={`💡 ${say(guideTexts.title)}`}
      actions={<Button onClick={onClose}>{say(guideTexts.gotIt)}</Button>}
    >
      <ul className="mt-4 flex flex-col gap-2.5">
        {gestures.map(({ emoji, title, hint }) => (
          <li key={title.en} className="flex items-center gap-3 rounded-2xl bg-raised p-3">
            <span className="w-13 shrink-0 text-center text-lg">{emoji}</span>
            <span>
              <span className="block font-bold text-ink text-md">{say(title)}</span>
              <span className="text-sm">{say(hint)}</span>
            </span>
          </li>
        ))}
      </ul>
    </DialogBox>
  );
}

function guideItem(language: Language): DailyCardItem {
  const fields = guideSampleFields(language);
  const note: AnkiNote = {
    ...noteFromFlds({
      id: 1 as NoteId,
      guid: "sample_guid",
      mid: stockNotetypeForKind(StockKind.basic).id,
      flds: "",
    }),
    flds: [...fields.values()],
  };
  return new DailyCardItem({
    card: ankiCard({ id: 1 as CardId, nid: note.id, did: defaultDeckId, ord: 0, factor: 0 }),
    note,
    notetype: stockNotetypeForKind(StockKind.basic),
  });
}
