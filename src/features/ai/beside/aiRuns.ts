import { appDatabaseProvider } from "../../../core/db/appDatabaseProvider";
import type { DatabaseTransaction } from "../../../core/db/engine/AppDatabase";
import { changeCollection } from "../../../core/db/engine/changeCollection";
import { aiPrices } from "../../../core/net/contract/gemPrices";
import { atom, useAtomValue } from "../../../core/state/atom";
import { clockProvider } from "../../../core/state/services";
import type { Text } from "../../../core/text/Text";
import { cleanAiErrorMessage, explainAiFailure } from "../aiRequests";
import { type AiMessage, type AiQuestion, askAi } from "../askAi";
import type { ChatPlace } from "./AiChatRepository";

/** An answer to a prompt, or to a question about that answer. */
export type RunKind = "answer" | "reply";

/** What an AI is writing now. It belongs to the note and the prompt for which it began, whatever is on screen meanwhile. */
export interface AiRun extends ChatPlace {
  readonly kind: RunKind;
  readonly text: string;
  readonly stop: () => void;
}

const run = atom<AiRun | undefined>(undefined);

/** The one at a time that there is. */
export const aiRunProvider = atom((get) => get(run));

/** What is being written here, if anything is. */
export function useRunAt(place: ChatPlace, kind: RunKind): AiRun | undefined {
  const now = useAtomValue(aiRunProvider);
  return now && runKey(now, now.kind) === runKey(place, kind) ? now : undefined;
}

/** One text for what a run writes and where it belongs. */
export const runKey = ({ noteId, promptKey: key }: ChatPlace, kind: RunKind) => `${kind} ${noteId} ${key}`;

/** For whoever does not show its words. */
export const runningKeyProvider = atom((get) => {
  const now = get(run);
  return now && runKey(now, now.kind);
});

const failures = atom<ReadonlyMap<string, Text>>(new Map());

export const aiFailuresProvider = atom((get) => {
  const known = get(failures);
  return (place: ChatPlace, kind: RunKind) => known.get(runKey(place, kind));
});

const setFailure = atom(null, (get, set, place: string, failure: Text | undefined) => {
  const next = new Map(get(failures));
  if (failure) next.set(place, failure);
  else next.delete(place);
  set(failures, next);
});

interface RunRequest {
  readonly place: ChatPlace;
  readonly kind: RunKind;
  readonly title?: string;
  readonly messages: readonly AiMessage[];
  /** Nobody has tapped anything: no dialog opens. */
  readonly isAutomatic?: boolean;
  readonly store: (transaction: DatabaseTransaction, text: string, now: number) => Promise<void>;
  readonly onStored?: (text: string, now: number) => void;
}

/** Writes one answer and stores it once the whole is there. What was stored before stays until then. */
export const startRun = atom(null, async (get, set, request: RunRequest): Promise<boolean> => {
  const { place, kind, title, messages, isAutomatic, store, onStored } = request;
  if (get(run)) return false;
  const stopping = new AbortController();
  const begun: AiRun = { ...place, kind, text: "", stop: () => stopping.abort() };
  set(run, begun);
  set(setFailure, runKey(place, kind), undefined);
  const question: AiQuestion = {
    messages,
    chat: {
      clientId: `${place.noteId} ${place.promptKey}`,
      noteId: place.noteId,
      promptId: place.promptKey,
      title,
    },
    signal: stopping.signal,
    onText: (text) => set(run, { ...begun, text }),
    keep: async (text) => {
      const now = get(clockProvider).now();
      const outcome = await changeCollection(get(appDatabaseProvider), (transaction) =>
        store(transaction, text, now),
      );
      if (!outcome.ok) throw new UnsavedAnswer(outcome.error);
      onStored?.(text, now);
    },
  };
  try {
    await set(askAi, question);
    return true;
  } catch (error) {
    if (stopping.signal.aborted) return false;
    const said = error instanceof UnsavedAnswer ? error.text : undefined;
    const again = () => void set(runAgain, request);
    const text =
      said ??
      (isAutomatic
        ? cleanAiErrorMessage(error)
        : set(explainAiFailure, error, { price: aiPrices.answer, again }));
    set(setFailure, runKey(place, kind), text);
    return false;
  } finally {
    set(run, undefined);
  }
});

/** What an atom sets on itself is its value: it takes another one to begin anew. */
const runAgain = atom(null, (_get, set, request: RunRequest) => set(startRun, request));

/** The answer has come and could not be stored. Asking again fetches it once more, unpaid. */
class UnsavedAnswer extends Error {
  constructor(readonly text: Text) {
    super(text.zh);
  }
}
