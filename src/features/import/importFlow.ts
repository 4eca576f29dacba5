import { AppLogger } from "../../core/AppLogger";
import { appDatabaseProvider } from "../../core/db/appDatabaseProvider";
import type { JobKey } from "../../core/db/engine/AppDatabase";
import { saveErrorText } from "../../core/db/engine/changeCollection";
import { databaseErrorKind, Refusal } from "../../core/db/engine/DatabaseError";
import { runWithLogin } from "../../core/net/runWithLogin";
import { atom, type Getter, type Setter } from "../../core/state/atom";
import { deckPath } from "../../core/text/deckNames";
import type { Text } from "../../core/text/Text";
import { AppToast } from "../../core/ui/AppToast";
import { navigatorProvider } from "../../core/ui/navigator/navigatorProvider";
import { deckImportPage } from "./pages";
import {
  analysePackage,
  type ImportProgress,
  type ImportSummary,
  importPackage,
  type MergePolicy,
  type PackageAnalysis,
  releasePackage,
} from "./read/packageImport";
import { texts } from "./texts";

/** How to import notes that the collection already has. */
export type DuplicateStrategy = "overwrite" | "skip" | "keepBoth";

const policies: Readonly<Record<DuplicateStrategy, MergePolicy>> = {
  overwrite: "always",
  skip: "never",
  keepBoth: "keepBoth",
};

export interface ImportState {
  readonly step: "select" | "analysing" | "confirm" | "importing" | "completed";
  readonly progress: ImportProgress;
  readonly strategy: DuplicateStrategy;
  readonly error?: Text;
  /** A package from another app or a website, which has not been read yet. */
  readonly offered?: File;
  readonly deckNames: readonly (Text | string)[];
  readonly analysis?: PackageAnalysis;
  readonly summary?: ImportSummary;
}

const initialState: ImportState = { step: "select", progress: 0, strategy: "skip", deckNames: [] };

/** The state of the only import. It continues if its page is closed, and the page shows it again. */
const state = atom(initialState);
const runningJob = atom<AbortController | undefined>(undefined);

export const importFlow = atom((get) => get(state));

export const selectStrategy = atom(null, (_get, set, strategy: DuplicateStrategy) =>
  set(state, (now) => ({ ...now, strategy, error: undefined })),
);

/** Shows a package from another app. Websites can send one, too, so it is only read after a confirmation. */
export const offerPackage = atom(null, (get, set, file: File) => {
  if (get(state).step === "importing") {
    AppToast.info(texts.stillImporting);
    return;
  }
  set(resetImport);
  set(state, { ...initialState, offered: file });
});

/** Reads a package and asks the learner to confirm. Replaces a package that is waiting for that. */
export const preCheck = atom(null, async (get, set, file: File) => {
  if (get(state).step === "importing") {
    AppToast.info(texts.stillImporting);
    return;
  }
  const [, name = file.name, extension = ""] = /^(.*?)(\.[^.]*)?$/s.exec(file.name) ?? [];
  // Files from other apps may have no name.
  if (extension && ![".apkg", ".vpack"].includes(extension.toLowerCase())) {
    set(resetImport);
    set(state, { ...initialState, error: texts.unsupportedFormat(extension) });
    return;
  }
  const isOwnContainer = extension.toLowerCase() === ".vpack";
  const begin = () => set(analyse, { file, fallbackName: isOwnContainer ? texts.vpackName : name });
  // Packages in the app's own format come from the market, which requires an account.
  await (isOwnContainer ? runWithLogin({ get }, begin) : begin());
});

const analyse = atom(
  null,
  async (get, set, { file, fallbackName }: { file: File; fallbackName: Text | string }) => {
    set(resetImport);
    set(state, { ...initialState, step: "analysing" });
    const release = ({ packageId }: PackageAnalysis) => releaseAnalysed(get, packageId);
    const analysis = await run(get, set, analysePackage, { file }, release);
    if (!analysis) return;
    const deckNames = analysis.deckNames.length > 0 ? analysis.deckNames.map(deckPath) : [fallbackName];
    set(state, { ...initialState, step: "confirm", analysis, deckNames });
  },
);

export const startImport = atom(null, async (get, set) => {
  const confirmed = get(state);
  const { analysis, strategy, step } = confirmed;
  if (step !== "confirm" || !analysis) return;
  set(state, (now) => ({ ...now, step: "importing", progress: 0, error: undefined }));
  const { packageId } = analysis;
  const complete = (summary: ImportSummary) => set(state, { ...confirmed, step: "completed", summary });
  const input = { packageId, policy: policies[strategy] };
  const summary = await run(get, set, importPackage, input, (late) => {
    // The cards are already in the collection, so the learner must see that.
    if (get(state).step === "select") complete(late);
  });
  if (summary) complete(summary);
  const { step: end, error } = get(state);
  if (isPageOpen(get)) return;
  if (end === "completed") AppToast.showSuccess(texts.succeeded);
  else if (error) AppToast.error(error);
});

/** If the learner is on another page, a toast shows the result. */
const isPageOpen = (get: Getter) =>
  get(navigatorProvider)
    .getLayers()
    .some(({ page, isOpen }) => isOpen && page?.name === deckImportPage.name);

/** Returns to the first step. Cancels a running import, which undoes its changes. */
export const resetImport = atom(null, (get, set) => {
  const { analysis, step } = get(state);
  get(runningJob)?.abort();
  set(runningJob, undefined);
  set(state, initialState);
  if (analysis && step === "confirm") releaseAnalysed(get, analysis.packageId);
});

/** Clears the result of a finished import, so that the page does not show it again. */
export const leaveImport = atom(null, (get, set) => {
  const { step, error } = get(state);
  if (step === "completed" || error) set(state, initialState);
});

const releaseAnalysed = (get: Getter, packageId: string) =>
  void get(appDatabaseProvider).runJob(releasePackage, { packageId });

/**
 * Runs a job and shows its progress. Returns `undefined` if the job fails, with the error in the state, or if
 * it is cancelled. `onLate` gets the result of a job that ended before the cancellation reached it.
 */
async function run<Input, Output>(
  get: Getter,
  set: Setter,
  job: JobKey<Input, Output, ImportProgress>,
  input: Input,
  onLate: (output: Output) => void,
): Promise<Output | undefined> {
  const controller = new AbortController();
  set(runningJob, controller);
  try {
    const output = await get(appDatabaseProvider).runJob(job, input, {
      signal: controller.signal,
      onProgress: (progress) => {
        if (get(runningJob) === controller) set(state, (now) => ({ ...now, progress }));
      },
    });
    if (!controller.signal.aborted) return output;
    onLate(output);
    return undefined;
  } catch (error) {
    if (!controller.signal.aborted) set(state, { ...initialState, error: importErrorText(error) });
    return undefined;
  } finally {
    if (get(runningJob) === controller) set(runningJob, undefined);
  }
}

function importErrorText(error: unknown): Text {
  if (error instanceof Refusal || databaseErrorKind(error) === "full") return saveErrorText(error);
  AppLogger.error("[Import] failed", error);
  return texts.importFailed;
}
