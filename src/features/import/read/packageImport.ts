import type { JobKey } from "../../../core/db/engine/AppDatabase";
import type { DeckId } from "../../../core/db/ids";
import type { MarketDeckId } from "../../../core/net/contract/market";

export interface PackageFile {
  readonly file: Blob;
  /** What the market calls it, where it comes from there. So do all packages in the app's own container. */
  readonly marketName?: string;
}

/** What happens to a package's note that the collection has already. */
export type MergePolicy = "never" | "always" | "keepBoth" | "ifNewer";

export interface ImportChoice {
  readonly policy: MergePolicy;
  /** What it becomes a copy of, for the learner. */
  readonly marketDeckId?: MarketDeckId;
}

export interface PackageAnalysis {
  /** Names the analysed package to the jobs that follow. */
  readonly packageId: string;
  /** Of every deck that it brings, without those inside them. */
  readonly deckNames: readonly string[];
  readonly cardCount: number;
  readonly tagCount: number;
  /** Cards of notes that the collection has already. */
  readonly duplicateCount: number;
}

export interface ImportSummary {
  /** Where most of its cards are now. */
  readonly deckId?: DeckId;
  /** Cards that are new or have new texts. */
  readonly cardCount: number;
  /** Cards that the collection had, and has as they were. */
  readonly duplicateCount: number;
  readonly missingMedia: readonly string[];
}

/** From 0 to 1. */
export type ImportProgress = number;

/**
 * An import in the collection's worker: the package is analysed, then merged or released. It stays open in between, and
 * ends with either.
 */
export const analysePackage: JobKey<PackageFile, PackageAnalysis, ImportProgress> = {
  name: "analysePackage",
};
export const importPackage: JobKey<{ packageId: string } & ImportChoice, ImportSummary, ImportProgress> = {
  name: "importPackage",
};
export const releasePackage: JobKey<{ packageId: string }, void> = { name: "releasePackage" };
