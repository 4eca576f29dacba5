import { appDatabaseProvider, collectionChangeCounter } from "../../../core/db/appDatabaseProvider";
import { changeCollection } from "../../../core/db/engine/changeCollection";
import { Refusal } from "../../../core/db/engine/DatabaseError";
import { aiPrices } from "../../../core/net/contract/prices";
import { atom, useAtomValue } from "../../../core/state/atom";
import { clockProvider } from "../../../core/state/services";
import type { Text } from "../../../core/text/Text";
import { AppToast } from "../../../core/ui/AppToast";
import { blockDoubleTap } from "../../../core/ui/doubleTap";
import { type AiMessage, type AiQuestion, askAi } from "../askAi";
import { cleanAiErrorMessage, explainAiFailure } from "../explainAiFailure";
import { type AnswerTarget, dropPendingTargets, pendingTargetsProvider } from "../pendingRequests";
import type { AiPrompt } from "../prompts/AiPromptRepository";
import { AiChatRepository, type ChatPlace } from "./AiChatRepository";
import { type NoteAiExpansion, NoteAiExpansionRepository } from "./NoteAiExpansionRepository";
import { texts } from "./texts";

/** An answer to a prompt, or a reply to a follow-up question. */
export type RunKind = "answer" | "reply";

/** An answer that the AI is writing, for the note and prompt it was started with, whatever is on screen. */
export interface AiRun extends ChatPlace {
  readonly kind: RunKind;
  readonly text: string;
  readonly stop: () => void;
}

const run = atom<AiRun | undefined>(undefined);

/** The current run. There is only one at a time. */
export const aiRunProvider = atom((get) => get(run));

/** Returns the current run if it writes to this chat. */
export function useRunAt(place: ChatPlace, kind: RunKind): AiRun | undefined {
  const current = useAtomValue(aiRunProvider);
  return current && runKey(current, current.kind) === runKey(place, kind) ? current : undefined;
}

export const runKey = ({ noteId, promptKey: key }: ChatPlace, kind: RunKind) => `${kind} ${noteId} ${key}`;

/** Only changes when a run starts or ends. Avoids renders of components that do not show the text. */
export const runningKeyProvider = atom((get) => {
  const current = get(run);
  return current && runKey(current, current.kind);
});

const lastRun = atom<ChatPlace & { readonly isDone: boolean }>();

/** The run that started last, and whether its answer is complete. */
export const lastRunProvider = atom((get) => get(lastRun));

const failures = atom<ReadonlyMap<string, Text>>(new Map());

export const aiFailuresProvider = atom((get) => {
  const all = get(failures);
  return (place: ChatPlace, kind: RunKind) => all.get(runKey(place, kind));
});

/** Returns the answer to show for a prompt. The previous one stays until the new one has its first word. */
export function useAnswerAt(place: ChatPlace, storedText: string | undefined) {
  const run = useRunAt(place, "answer");
  const failure = useAtomValue(aiFailuresProvider)(place, "answer");
  return { run, failure, isGrowing: !!run?.text, answerText: run?.text || storedText };
}

const setFailure = atom(null, (get, set, place: string, failure: Text | undefined) => {
  const next = new Map(get(failures));
  if (failure) next.set(place, failure);
  else next.delete(place);
  set(failures, next);
});

/** A request to the AI about a note, and the chat that the answer belongs to. */
interface RunRequest {
  readonly place: ChatPlace;
  readonly kind: RunKind;
  readonly prompt: Pick<AiPrompt, "name" | "tone">;
  readonly messages: readonly AiMessage[];
}

interface NoteTarget extends RunRequest, AnswerTarget {
  readonly for: "note";
}

const isOfNote = (target: AnswerTarget): target is NoteTarget => target.for === "note";

/** This account's requests about notes whose answers have not arrived, the oldest first. */
export const unansweredProvider = atom((get): readonly RunRequest[] =>
  get(pendingTargetsProvider).filter(isOfNote),
);

const lastAnswer = atom<{ readonly answer: NoteAiExpansion; readonly change: number } | undefined>(undefined);

/**
 * The answer that was stored last. Components show it until they have read the collection again since
 * `change`. Otherwise, the answer would disappear for a moment, and a long one would be laid out twice.
 */
export const lastAnswerProvider = atom((get) => get(lastAnswer));

interface FinishedRun extends RunRequest {
  /** Stopped by the learner. */
  readonly isPart: boolean;
}

/**
 * Stores an answer. It replaces the previous one, if any, and deletes the chat about that. Replies are added to
 * the chat, and so is a stopped answer if there is a previous one.
 */
const keepAnswer = atom(
  null,
  async (get, set, { place, kind, prompt, isPart }: FinishedRun, content: string) => {
    const now = get(clockProvider).now();
    const { noteId, promptKey } = place;
    const answer = { noteId, promptId: promptKey, promptName: prompt.name, tone: prompt.tone, content };
    let isReply = kind === "reply";
    let hasPrevious = false;
    const outcome = await changeCollection(get(appDatabaseProvider), async (transaction) => {
      const stored = await NoteAiExpansionRepository.getExpansionsForNote(transaction, noteId);
      hasPrevious = !!stored.get(promptKey)?.content.trim();
      isReply ||= isPart && hasPrevious;
      if (isReply)
        return AiChatRepository.addMessage(transaction, { ...place, role: "assistant", content, now });
      await NoteAiExpansionRepository.saveExpansion(transaction, { ...answer, now });
      if (hasPrevious) await AiChatRepository.clearMessages(transaction, place);
    });
    if (!outcome.ok) throw new Refusal(outcome.error);
    if (isReply) return;
    // Otherwise, an older pending answer would replace this one later, and a pending reply to the deleted chat
    // would arrive without its question.
    const isOutdated = (other: NoteTarget) =>
      runKey(other.place, kind) === runKey(place, kind) && (hasPrevious || other.kind === kind);
    set(dropPendingTargets, (other) => isOfNote(other) && isOutdated(other));
    set(lastAnswer, {
      answer: { ...answer, createdAt: now, updatedAt: now },
      change: get(collectionChangeCounter),
    });
  },
);

interface RunStart extends RunRequest {
  /** Started without a tap, so a failure opens no dialog. */
  readonly isAutomatic?: boolean;
  /** Only fetches the answer to an earlier request. */
  readonly isAgain?: boolean;
  /** Aborted when the learner stops the run. */
  readonly controller?: AbortController;
}

/**
 * Requests an answer and stores it once it is complete. The stored one stays until then. Returns false if it
 * fails, or if another run is in progress.
 */
export const startRun = atom(null, async (get, set, request: RunStart): Promise<boolean> => {
  const { place, kind, prompt, messages, isAutomatic, isAgain } = request;
  if (get(run)) return false;
  const { controller = new AbortController() } = request;
  const newRun: AiRun = { ...place, kind, text: "", stop: () => controller.abort() };
  set(run, newRun);
  // "Stop" appears in the place of the button that was tapped.
  if (!isAutomatic && !isAgain) blockDoubleTap();
  set(lastRun, { ...place, isDone: false });
  // The learner has not asked for this run, so the message stays until an answer has arrived.
  if (!isAgain) set(setFailure, runKey(place, kind), undefined);
  const { name, tone } = prompt;
  const target: NoteTarget = { for: "note", place, kind, prompt: { name, tone }, messages };
  const question: AiQuestion = {
    messages,
    target,
    isAgain,
    chat: {
      clientId: `${place.noteId} ${place.promptKey}`,
      noteId: place.noteId,
      promptId: place.promptKey,
      title: kind === "answer" ? prompt.name : undefined,
    },
    signal: controller.signal,
    onText: (text) => set(run, { ...newRun, text }),
    keep: (text) => set(keepAnswer, { ...request, isPart: controller.signal.aborted }, text),
  };
  try {
    await set(askAi, question);
    set(setFailure, runKey(place, kind), undefined);
    set(lastRun, { ...place, isDone: true });
    if (controller.signal.aborted) AppToast.info(texts.partKept);
    return true;
  } catch (error) {
    set(lastRun, undefined);
    if (controller.signal.aborted) return false;
    // Fails silently: the learner is not waiting for it, and a missing answer costs nothing.
    if (isAgain) return false;
    const retry = () => void set(retryRun, request);
    const text = isAutomatic
      ? cleanAiErrorMessage(error)
      : set(explainAiFailure, error, { price: aiPrices.answer, retry });
    set(setFailure, runKey(place, kind), text);
    return false;
  } finally {
    set(run, undefined);
  }
});

/** Retries `startRun`, which cannot call itself: Jotai would treat that as setting the atom's value. */
const retryRun = atom(null, (_get, set, request: RunStart) => set(startRun, request));
