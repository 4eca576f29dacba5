import type { Bench } from "./bench";
import { browserBenches } from "./browser.bench";
import { collectionBenches } from "./collection.bench";
import { deckBenches } from "./decks.bench";
import { editorBenches } from "./editor.bench";
import { importBenches } from "./import.bench";
import { notetypeBenches } from "./notetypes.bench";
import { renderingBenches } from "./rendering.bench";
import { statsBenches } from "./stats.bench";
import { studyBenches } from "./study.bench";

/** In the order in which they are printed. The page and the worker both load them. */
export const benches: readonly Bench[] = [
  ...collectionBenches,
  ...studyBenches,
  ...statsBenches,
  ...deckBenches,
  ...browserBenches,
  ...notetypeBenches,
  ...renderingBenches,
  ...editorBenches,
  ...importBenches,
];
