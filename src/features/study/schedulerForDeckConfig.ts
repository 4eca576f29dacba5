import type { DeckConfig, StudyPace } from "../../core/db/DeckConfig";
import { Scheduler } from "./Scheduler";

const retentions: Record<StudyPace, number> = { easy: 0.85, balanced: 0.9, solid: 0.95 };

type SchedulingOptions = Pick<DeckConfig, "retention" | "newConfig" | "revConfig" | "lapseConfig">;

export function schedulerForDeckConfig({
  retention,
  newConfig,
  revConfig,
  lapseConfig,
}: SchedulingOptions): Scheduler {
  const steps = (minutes: readonly number[]) => (minutes.length > 0 ? minutes : undefined);
  return new Scheduler({
    desiredRetention: retentions[retention],
    learningSteps: steps(newConfig.delays),
    relearningSteps: steps(lapseConfig.delays),
    maximumInterval: Math.max(1, revConfig.maxIvl),
  });
}
