import type { JobKey } from "../../../core/db/engine/AppDatabase";
import type { DeckId } from "../../../core/db/ids";
import type { MarketDeckId } from "../../../core/net/contract/market";

export interface PackageFile {
  readonly file: Blob;
  /** The deck's name on the market, if it is from there. The app's own containers have it inside. */
  readonly marketName?: string;
}

/** What to do with a package's note that the collection already has. */
export type MergePolicy = "never" | "always" | "keepBoth" | "ifNewer";

export interface ImportChoice {
  readonly policy: MergePolicy;
  /** The market deck of which the learner gets a copy. */
  readonly marketDeckId?: MarketDeckId;
}

export interface PackageAnalysis {
  /** Identifies the analysed package in the following jobs. */
  readonly packageId: string;
  /** The full names of the package's decks, without their subdecks. */
  readonly deckNames: readonly string[];
  readonly cardCount: number;
  readonly tagCount: number;
  /** The number of cards whose notes the collection already has. */
  readonly duplicateCount: number;
}

export interface ImportSummary {
  /** The deck that now has most of the cards. */
  readonly deckId?: DeckId;
  /** The number of cards that are new or updated. */
  readonly cardCount: number;
  /** The number of cards that the collection already had, and that are unchanged. */
  readonly duplicateCount: number;
  readonly missingMedia: readonly string[];
}

/** From 0 to 1. */
export type ImportProgress = number;

/**
 * An import consists of two jobs in the database worker: the package is analysed, then merged or released. It
 * stays open in between.
 */
export const analysePackage: JobKey<PackageFile, PackageAnalysis, ImportProgress> = {
  name: "analysePackage",
};
export const importPackage: JobKey<{ packageId: string } & ImportChoice, ImportSummary, ImportProgress> = {
  name: "importPackage",
};
export const releasePackage: JobKey<{ packageId: string }, void> = { name: "releasePackage" };
