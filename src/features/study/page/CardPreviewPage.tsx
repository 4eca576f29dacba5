import { useState } from "react";
import { useAtomValue } from "../../../core/state/atom";
import { AppToast } from "../../../core/ui/AppToast";
import { useOnOpen } from "../../../core/ui/useOnOpen";
import type { DailyCardItem } from "../../cards/DailyCardItem";
import { answerClockProvider } from "../session/answerClockProvider";
import { deckPreviewSession } from "../session/dailyCardSession";
import { StudyPage } from "./StudyPage";
import { texts } from "./texts";

interface CardPreviewPageProps {
  title: string;
  items: readonly DailyCardItem[];
  startIndex?: number;
}

/** Lets the learner try cards of a deck that is not in the collection. */
export function CardPreviewPage({ title, items, startIndex }: CardPreviewPageProps) {
  const answerClock = useAtomValue(answerClockProvider);
  const [session] = useState(() => deckPreviewSession(items, startIndex, answerClock.now()));
  useOnOpen(() => AppToast.info(texts.previewOnly));
  return <StudyPage session={session} title={title} />;
}
