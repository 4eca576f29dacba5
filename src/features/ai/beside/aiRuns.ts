import { appDatabaseProvider } from "../../../core/db/appDatabaseProvider";
import type { DatabaseTransaction } from "../../../core/db/engine/AppDatabase";
import { changeCollection } from "../../../core/db/engine/changeCollection";
import { isLoggedInProvider } from "../../../core/net/AuthNotifier";
import { aiPrices } from "../../../core/net/contract/ai";
import { hasAiProvider } from "../../../core/net/hasAiProvider";
import { atom, useAtomValue } from "../../../core/state/atom";
import { screenLanguageProvider } from "../../../core/state/effectiveLocaleProvider";
import { clockProvider } from "../../../core/state/services";
import type { Text } from "../../../core/text/Text";
import { AppToast } from "../../../core/ui/AppToast";
import type { AiNote } from "../AiNote";
import { cleanAiErrorMessage, explainAiFailure, readyForAi } from "../aiRequests";
import { type AiMessage, type AiQuestion, askAi } from "../askAi";
import { fillPromptPlaceholders } from "../fillPromptPlaceholders";
import { type AiPrompt, promptKey } from "../prompts/AiPromptRepository";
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

const lastAnswer = atom<NoteAiExpansion | undefined>(undefined);

/** What has just been stored, until whoever shows it has read it again: a long text is not laid out twice. */
export const lastAnswerProvider = atom((get) => get(lastAnswer));

/** Writes one answer and stores it once the whole is there. What was stored before stays until then. */
const startRun = atom(null, async (get, set, request: RunRequest): Promise<boolean> => {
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
    const text =
      said ??
      (isAutomatic ? cleanAiErrorMessage(error) : set(explainAiFailure, error, { price: aiPrices.answer }));
    set(setFailure, runKey(place, kind), text);
    return false;
  } finally {
    set(run, undefined);
  }
});

/** The answer has come and could not be stored. Asking again fetches it once more, unpaid. */
class UnsavedAnswer extends Error {
  constructor(readonly text: Text) {
    super(text.zh);
  }
}

export interface PromptOnNote {
  readonly note: AiNote;
  readonly prompt: AiPrompt;
}

export const chatPlaceOf = ({ note, prompt }: PromptOnNote): ChatPlace => ({
  noteId: note.id,
  promptKey: promptKey(prompt),
});

/** Runs a prompt on a note. Its answer takes the place of the one before, together with the chat about that. */
const answerPrompt = atom(null, (get, set, about: PromptOnNote & { isAutomatic?: boolean }) => {
  const { note, prompt, isAutomatic } = about;
  const place = chatPlaceOf(about);
  const answerWith = (content: string) => ({
    noteId: note.id,
    promptId: place.promptKey,
    promptName: prompt.name,
    tone: prompt.tone,
    content,
  });
  return set(startRun, {
    place,
    kind: "answer",
    title: prompt.name,
    isAutomatic,
    messages: [
      { role: "system", content: texts.helper[get(screenLanguageProvider)] },
      { role: "user", content: fillPromptPlaceholders(prompt.promptTemplate, note.texts) },
    ],
    async store(transaction, content, now) {
      await NoteAiExpansionRepository.saveExpansion(transaction, { ...answerWith(content), now });
      await AiChatRepository.clearMessages(transaction, place);
    },
    onStored: (content, now) => set(lastAnswer, { ...answerWith(content), createdAt: now, updatedAt: now }),
  });
});

/** Whether something can be asked now, for whoever has just tapped it. */
const canAsk = atom(null, async (get, set): Promise<boolean> => {
  if (!(await set(readyForAi, texts.login))) return false;
  if (get(run)) AppToast.info(texts.otherRun);
  return !get(run);
});

/** For a tap on a button that says what it costs. True once the answer is on its way. */
export const runPrompt = atom(null, async (_get, set, about: PromptOnNote): Promise<boolean> => {
  if (!(await set(canAsk))) return false;
  set(pausedAutomatic, false);
  void set(answerPrompt, about);
  return true;
});

/** After a refusal, the next cards would only be refused as well. */
const pausedAutomatic = atom(false);

/** Whether prompts that the learner has set to run by themselves may do so now. */
export const canRunAutomaticallyProvider = atom(
  (get) => !!get(hasAiProvider) && get(isLoggedInProvider) && !get(run) && !get(pausedAutomatic),
);

export const runAutomatically = atom(null, async (get, set, about: PromptOnNote) => {
  const hasAnswered = await set(answerPrompt, { ...about, isAutomatic: true });
  if (!hasAnswered && get(failures).has(runKey(chatPlaceOf(about), "answer"))) set(pausedAutomatic, true);
});

/** Of a long chat, what came last. */
const messagesSent = 20;

/** Asks on about an answer. Without a text, it asks the last question again. */
export const sendFollowUp = atom(
  null,
  async (get, set, { text, ...about }: PromptOnNote & { text?: string }): Promise<boolean> => {
    if (!(await set(canAsk))) return false;
    const { note, prompt } = about;
    const place = chatPlaceOf(about);
    const database = get(appDatabaseProvider);
    if (text !== undefined) {
      const now = get(clockProvider).now();
      const asked = await changeCollection(database, (transaction) =>
        AiChatRepository.addMessage(transaction, { ...place, role: "user", content: text, now }),
      );
      if (!asked.ok) {
        AppToast.error(asked.error);
        return false;
      }
    }
    const [chat, expansions] = await Promise.all([
      AiChatRepository.getMessages(database, place),
      NoteAiExpansionRepository.getExpansionsForNote(database, note.id),
    ]);
    const card = `{${[...note.texts].map(([name, value]) => `${name}: ${value}`).join(", ")}}`;
    const answer = expansions.get(place.promptKey)?.content ?? "";
    const background = texts.background({ name: prompt.name, card, answer });
    void set(startRun, {
      place,
      kind: "reply",
      messages: [
        { role: "system", content: background[get(screenLanguageProvider)] },
        ...chat.slice(-messagesSent).map(({ role, content }) => ({ role, content }) as AiMessage),
      ],
      store: (transaction, content, now) =>
        AiChatRepository.addMessage(transaction, { ...place, role: "assistant", content, now }),
    });
    return true;
  },
);
