import { appDatabaseProvider } from "../../../core/db/appDatabaseProvider";
import { changeCollection } from "../../../core/db/engine/changeCollection";
import type { NoteId } from "../../../core/db/ids";
import { isLoggedInProvider } from "../../../core/net/AuthNotifier";
import { maxAiRequestLength } from "../../../core/net/contract/ai";
import { hasAiProvider } from "../../../core/net/hasAiProvider";
import { atom } from "../../../core/state/atom";
import { screenLanguageProvider } from "../../../core/state/effectiveLocaleProvider";
import { clockProvider } from "../../../core/state/services";
import { truncateText } from "../../../core/text/truncateText";
import { AppToast } from "../../../core/ui/AppToast";
import { blockDoubleTap } from "../../../core/ui/doubleTap";
import { lastSyncProvider } from "../../economy/syncFromServer";
import type { AiNote } from "../AiNote";
import type { AiMessage } from "../askAi";
import { fillPromptPlaceholders } from "../fillPromptPlaceholders";
import { isAskingAiProvider } from "../pendingRequests";
import { type AiPrompt, promptKey } from "../prompts/AiPromptRepository";
import { readyForAi } from "../readyForAi";
import { type AiChatMessage, AiChatRepository, type ChatPlace } from "./AiChatRepository";
import { aiFailuresProvider, aiRunProvider, runKey, startRun, unansweredProvider } from "./aiRuns";
import { NoteAiExpansionRepository } from "./NoteAiExpansionRepository";
import { texts } from "./texts";

export interface PromptOnNote {
  readonly note: AiNote;
  readonly prompt: AiPrompt;
}

export const chatPlaceOf = ({ note, prompt }: PromptOnNote): ChatPlace => ({
  noteId: note.id,
  promptKey: promptKey(prompt),
});

const answerPrompt = atom(null, (get, set, about: PromptOnNote & { isAutomatic?: boolean }) => {
  const { note, prompt, isAutomatic } = about;
  return set(startRun, {
    place: chatPlaceOf(about),
    kind: "answer",
    prompt,
    isAutomatic,
    messages: [
      { role: "system", content: texts.helper[get(screenLanguageProvider)] },
      { role: "user", content: fillPromptPlaceholders(prompt.promptTemplate, note.texts) },
    ],
  });
});

/**
 * The last sync before an automatic prompt failed. It would fail on the next cards, too, until another sync brings
 * new gems, or shows that the network is back.
 */
const syncBeforeFailure = atom<number | undefined>(undefined);

/** Whether a request can start now. Otherwise, the learner sees why not. */
const canAsk = atom(null, async (get, set): Promise<boolean> => {
  if (!(await set(readyForAi, texts.login))) return false;
  if (get(aiRunProvider)) AppToast.info(texts.otherRun);
  return !get(aiRunProvider);
});

/** Runs a prompt. Only for buttons that show the price. Returns true once the request has started. */
export const runPrompt = atom(null, async (_get, set, about: PromptOnNote): Promise<boolean> => {
  if (!(await set(canAsk))) return false;
  set(syncBeforeFailure, undefined);
  void set(answerPrompt, about);
  return true;
});

/** Whether prompts that are set to run automatically may run now. */
export const canRunAutomaticallyProvider = atom(
  (get) =>
    !!get(hasAiProvider) &&
    get(isLoggedInProvider) &&
    !get(aiRunProvider) &&
    !get(isAskingAiProvider) &&
    get(syncBeforeFailure) !== get(lastSyncProvider),
);

export const runAutomatically = atom(null, async (get, set, about: PromptOnNote) => {
  // A lost answer may be on its way. An earlier failure of this prompt would count as a new one.
  if (get(aiRunProvider)) return;
  const hasAnswered = await set(answerPrompt, { ...about, isAutomatic: true });
  if (!hasAnswered && get(aiFailuresProvider)(chatPlaceOf(about), "answer"))
    set(syncBeforeFailure, get(lastSyncProvider));
});

/** Fetches the latest answer about a note that is paid for, but has never arrived. */
export const fetchUnanswered = atom(null, (get, set, noteId: NoteId) => {
  const request = get(unansweredProvider).findLast(({ place }) => place.noteId === noteId);
  return request ? set(startRun, { ...request, isAgain: true }) : false;
});

/**
 * Fetches replies and answers that are paid for, but have never arrived. Returns false if the learner stops it. An
 * answer that arrived after the next question would delete it with the rest of the chat.
 */
const fetchLostAnswers = atom(null, async (get, set, chat: ChatPlace): Promise<boolean> => {
  const key = runKey(chat, "reply");
  const controller = new AbortController();
  for (const request of get(unansweredProvider).filter(({ place }) => runKey(place, "reply") === key)) {
    // "Stop" appears in the place of "Send".
    blockDoubleTap();
    await set(startRun, { ...request, isAgain: true, controller });
    if (controller.signal.aborted) return false;
  }
  return true;
});

const messagesSent = 20;
/** In characters: longer than most answers, and less than a quarter of the server's limit. */
const maxPartLength = 4500;

/** Returns the latest messages that fit into `room` characters. The question itself is never shortened. */
function lastOf(chat: readonly AiChatMessage[], room: number): AiMessage[] {
  const messages: AiMessage[] = [];
  for (const { role, content } of chat.slice(-messagesSent).reverse()) {
    const text = messages.length > 0 ? truncateText(content, maxPartLength) : content;
    room -= text.length;
    if (room < 0 && messages.length > 0) break;
    messages.unshift({ role, content: text } as AiMessage);
  }
  return messages;
}

/** Sends a follow-up question. Without `text`, repeats the last one. */
export const sendFollowUp = atom(
  null,
  async (get, set, { text, ...about }: PromptOnNote & { text?: string }): Promise<boolean> => {
    if (!(await set(canAsk))) return false;
    const { note, prompt } = about;
    const place = chatPlaceOf(about);
    const database = get(appDatabaseProvider);
    if (text !== undefined) {
      // Replies belong above the new question.
      if (!(await set(fetchLostAnswers, place))) return false;
      const now = get(clockProvider).now();
      const outcome = await changeCollection(database, (transaction) =>
        AiChatRepository.addMessage(transaction, { ...place, role: "user", content: text, now }),
      );
      if (!outcome.ok) {
        AppToast.error(outcome.error);
        return false;
      }
    }
    const [chat, expansions] = await Promise.all([
      AiChatRepository.getMessages(database, place),
      NoteAiExpansionRepository.getExpansionsForNote(database, note.id),
    ]);
    const fields = note.notetype.flds.map(({ name }) => `${name}: ${note.texts.get(name) ?? ""}`);
    const language = get(screenLanguageProvider);
    const system = texts.helper[language];
    // Against prompt injection: the note may be somebody else's, so its text stays out of the system message.
    const background = texts.background({
      name: prompt.name,
      card: truncateText(`{${fields.join(", ")}}`, maxPartLength),
      answer: truncateText(expansions.get(place.promptKey)?.content ?? "", maxPartLength),
    })[language];
    void set(startRun, {
      place,
      kind: "reply",
      prompt,
      messages: [
        { role: "system", content: system },
        { role: "user", content: background },
        ...lastOf(chat, maxAiRequestLength - system.length - background.length),
      ],
    });
    return true;
  },
);
