import { appDatabaseProvider, collectionChangeCounter } from "../../../core/db/appDatabaseProvider";
import { changeCollection } from "../../../core/db/engine/changeCollection";
import { Refusal } from "../../../core/db/engine/DatabaseError";
import { aiPrices } from "../../../core/net/contract/prices";
import { atom, useAtomValue } from "../../../core/state/atom";
import { clockProvider } from "../../../core/state/services";
import type { Text } from "../../../core/text/Text";
import { AppToast } from "../../../core/ui/AppToast";
import { type AiMessage, type AiQuestion, askAi } from "../askAi";
import { dropErrands, type Errand, errandsProvider } from "../awaitedRequests";
import { cleanAiErrorMessage, explainAiFailure } from "../explainAiFailure";
import type { AiPrompt } from "../prompts/AiPromptRepository";
import { AiChatRepository, type ChatPlace } from "./AiChatRepository";
import { type NoteAiExpansion, NoteAiExpansionRepository } from "./NoteAiExpansionRepository";
import { texts } from "./texts";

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

const lastRun = atom<ChatPlace & { readonly isDone: boolean }>();

/** What has begun last, and whether its answer is there. */
export const lastRunProvider = atom((get) => get(lastRun));

const failures = atom<ReadonlyMap<string, Text>>(new Map());

export const aiFailuresProvider = atom((get) => {
  const known = get(failures);
  return (place: ChatPlace, kind: RunKind) => known.get(runKey(place, kind));
});

/** What is to be read where a prompt's answer stands. The one before stays until the first new word is there. */
export function useAnswerAt(place: ChatPlace, before: string | undefined) {
  const run = useRunAt(place, "answer");
  const failure = useAtomValue(aiFailuresProvider)(place, "answer");
  return { run, failure, isGrowing: !!run?.text, written: run?.text || before };
}

const setFailure = atom(null, (get, set, place: string, failure: Text | undefined) => {
  const next = new Map(get(failures));
  if (failure) next.set(place, failure);
  else next.delete(place);
  set(failures, next);
});

/** What an AI is asked about a note, and where its answer belongs. */
interface RunRequest {
  readonly place: ChatPlace;
  readonly kind: RunKind;
  readonly prompt: Pick<AiPrompt, "name" | "tone">;
  readonly messages: readonly AiMessage[];
}

interface NoteErrand extends RunRequest, Errand {
  readonly for: "note";
}

const isOfNote = (errand: Errand): errand is NoteErrand => errand.for === "note";

/** What this account has asked for and not received, the oldest first. */
export const unansweredProvider = atom((get): readonly RunRequest[] => get(errandsProvider).filter(isOfNote));

const lastAnswer = atom<{ readonly answer: NoteAiExpansion; readonly change: number } | undefined>(undefined);

/**
 * What has just been stored, until whoever shows it has read the collection as it is since that change: so its place is
 * never empty, and a long text is not laid out twice.
 */
export const lastAnswerProvider = atom((get) => get(lastAnswer));

interface Written extends RunRequest {
  /** The learner has stopped it. */
  readonly isPart: boolean;
}

/**
 * An answer takes the place of the one before, together with the chat about that. A reply goes on with the chat, and so
 * does a part of an answer where there is a whole one.
 */
const keepAnswer = atom(null, async (get, set, { place, kind, prompt, isPart }: Written, content: string) => {
  const now = get(clockProvider).now();
  const { noteId, promptKey } = place;
  const answer = { noteId, promptId: promptKey, promptName: prompt.name, tone: prompt.tone, content };
  let isReply = kind === "reply";
  const outcome = await changeCollection(get(appDatabaseProvider), async (transaction) => {
    if (isPart) {
      const before = await NoteAiExpansionRepository.getExpansionsForNote(transaction, noteId);
      isReply ||= !!before.get(promptKey)?.content.trim();
    }
    if (isReply)
      return AiChatRepository.addMessage(transaction, { ...place, role: "assistant", content, now });
    await NoteAiExpansionRepository.saveExpansion(transaction, { ...answer, now });
    await AiChatRepository.clearMessages(transaction, place);
  });
  if (!outcome.ok) throw new Refusal(outcome.error);
  if (isReply) return;
  set(lastAnswer, {
    answer: { ...answer, createdAt: now, updatedAt: now },
    change: get(collectionChangeCounter),
  });
});

interface Starting extends RunRequest {
  /** Nobody has tapped anything: no dialog opens. */
  readonly isAutomatic?: boolean;
  /** It was asked before, and may be there already. */
  readonly isAgain?: boolean;
}

/** Writes one answer and stores it once the whole is there. What was stored before stays until then. */
export const startRun = atom(null, async (get, set, request: Starting): Promise<boolean> => {
  const { place, kind, prompt, messages, isAutomatic, isAgain } = request;
  if (get(run)) return false;
  const stopping = new AbortController();
  const begun: AiRun = { ...place, kind, text: "", stop: () => stopping.abort() };
  set(run, begun);
  set(lastRun, { ...place, isDone: false });
  set(setFailure, runKey(place, kind), undefined);
  const { name, tone } = prompt;
  const errand: NoteErrand = { for: "note", place, kind, prompt: { name, tone }, messages };
  const question: AiQuestion = {
    messages,
    errand,
    isAgain,
    chat: {
      clientId: `${place.noteId} ${place.promptKey}`,
      noteId: place.noteId,
      promptId: place.promptKey,
      title: kind === "answer" ? prompt.name : undefined,
    },
    signal: stopping.signal,
    onText: (text) => set(run, { ...begun, text }),
    keep: (text) => set(keepAnswer, { ...request, isPart: stopping.signal.aborted }, text),
  };
  try {
    await set(askAi, question);
    // What was asked here before and comes later would take its place.
    set(dropErrands, (other) => isOfNote(other) && runKey(other.place, other.kind) === runKey(place, kind));
    set(lastRun, { ...place, isDone: true });
    if (stopping.signal.aborted) AppToast.info(texts.partKept);
    return true;
  } catch (error) {
    set(lastRun, undefined);
    if (stopping.signal.aborted) return false;
    // Nobody waits for it any more, and what is not there costs nothing.
    if (isAgain) return false;
    const again = () => void set(runAgain, request);
    const text = isAutomatic
      ? cleanAiErrorMessage(error)
      : set(explainAiFailure, error, { price: aiPrices.answer, again });
    set(setFailure, runKey(place, kind), text);
    return false;
  } finally {
    set(run, undefined);
  }
});

/** What an atom sets on itself is its value: it takes another one to begin anew. */
const runAgain = atom(null, (_get, set, request: Starting) => set(startRun, request));
