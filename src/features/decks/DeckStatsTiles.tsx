import type { DeckId } from "../../core/db/ids";
import { useAtomValue } from "../../core/state/atom";
import { classes } from "../../core/ui/classes";
import { useText } from "../../core/ui/useText";
import { masteredPercent } from "../schedule/deckDue";
import { deckStatsProvider } from "./deckStats";
import { texts } from "./texts";

/** How many cards a deck has, how many are due, and how many the learner has mastered. */
export function DeckStatsTiles({ deckId }: { deckId: DeckId }) {
  const say = useText();
  const { data, error } = useAtomValue(deckStatsProvider(deckId));
  if (error !== undefined) return null;
  const tiles = [
    { label: texts.totalCards, value: data?.total },
    { label: texts.dueToday, value: data?.available.review },
    { label: texts.mastered, value: data && `${masteredPercent(data)}%`, look: "text-success" },
  ];
  return (
    <dl className="flex gap-2.5">
      {tiles.map(({ label, value, look }) => (
        <div
          key={label.en}
          className="flex flex-1 flex-col-reverse items-center justify-end rounded-2xl border border-line/60 bg-surface px-1 py-3 text-center"
        >
          <dt className="text-muted text-xs">{say(label)}</dt>
          <dd className={classes("font-extrabold text-xl tabular-nums", look)}>{value ?? "-"}</dd>
        </div>
      ))}
    </dl>
  );
}
