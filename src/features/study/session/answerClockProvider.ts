import { service } from "../../../core/state/service";
import type { Clock } from "../../../platform/Clock";
import { visibleClock } from "../../../platform/visibleClock";

/** Measures how long the learner thinks. Time during which the app is hidden does not count. */
export const answerClockProvider = service<Clock>("answerClockProvider", visibleClock);
