import HeartIcon from "~icons/material-symbols/favorite-outline-rounded";
import type { AnkiCard } from "../../../core/db/AnkiCard";
import { useText } from "../../../core/ui/useText";
import { Card } from "../../../core/ui/widgets/Card";
import { Chip } from "../../../core/ui/widgets/Chip";
import { memoryHealthAdvice, memoryHealthBand, memoryHealthScore } from "./memoryHealth";
import { texts } from "./texts";

/** Shows how well a card is remembered, with some advice. */
export function MemoryHealthCard({ card }: { card: AnkiCard }) {
  const say = useText();
  const isStudied = card.reps > 0;
  const score = memoryHealthScore(card);
  const rounded = Math.round(score);
  const isHealthy = rounded >= 80;
  return (
    <Card>
      <div className="flex flex-wrap items-center justify-between gap-2">
        <h2 className="flex items-center gap-1.5 font-bold text-base">
          <HeartIcon className="shrink-0 text-brand text-lg" />
          {say(texts.memoryHealth)}
        </h2>
        {isStudied && (
          <Chip tone={isHealthy ? "success" : "warning"}>{say(memoryHealthBand(score)(rounded))}</Chip>
        )}
      </div>
      {isStudied && (
        <div aria-hidden className="mt-3 h-2 overflow-hidden rounded-full bg-raised">
          <div
            className="h-full rounded-full"
            style={{ width: `${score}%`, background: isHealthy ? "var(--success)" : "var(--amber)" }}
          />
        </div>
      )}
      <p className="mt-3 text-muted text-sm">
        {say(isStudied ? memoryHealthAdvice(score) : texts.notStudied)}
      </p>
    </Card>
  );
}
