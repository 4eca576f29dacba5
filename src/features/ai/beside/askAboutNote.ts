import { appDatabaseProvider } from "../../../core/db/appDatabaseProvider";
import { changeCollection } from "../../../core/db/engine/changeCollection";
import type { NoteId } from "../../../core/db/ids";
import { isLoggedInProvider } from "../../../core/net/AuthNotifier";
import { longestAiRequest } from "../../../core/net/contract/ai";
import { hasAiProvider } from "../../../core/net/hasAiProvider";
import { atom } from "../../../core/state/atom";
import { screenLanguageProvider } from "../../../core/state/effectiveLocaleProvider";
import { clockProvider } from "../../../core/state/services";
import { beginningOf } from "../../../core/text/beginningOf";
import { AppToast } from "../../../core/ui/AppToast";
import type { AiNote } from "../AiNote";
import type { AiMessage } from "../askAi";
import { isAskingAiProvider } from "../awaitedRequests";
import { fillPromptPlaceholders } from "../fillPromptPlaceholders";
import { type AiPrompt, promptKey } from "../prompts/AiPromptRepository";
import { readyForAi } from "../readyForAi";
import { type AiChatMessage, AiChatRepository, type ChatPlace } from "./AiChatRepository";
import { aiFailuresProvider, aiRunProvider, startRun, unansweredProvider } from "./aiRuns";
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

/** Runs a prompt on a note. */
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

/** After a refusal, the next cards would only be refused as well. */
const pausedAutomatic = atom(false);

/** Whether something can be asked now, for whoever has just tapped it. */
const canAsk = atom(null, async (get, set): Promise<boolean> => {
  if (!(await set(readyForAi, texts.login))) return false;
  if (get(aiRunProvider)) AppToast.info(texts.otherRun);
  return !get(aiRunProvider);
});

/** For a tap on a button that says what it costs. True once the answer is on its way. */
export const runPrompt = atom(null, async (_get, set, about: PromptOnNote): Promise<boolean> => {
  if (!(await set(canAsk))) return false;
  set(pausedAutomatic, false);
  void set(answerPrompt, about);
  return true;
});

/** Whether prompts that the learner has set to run by themselves may do so now. */
export const canRunAutomaticallyProvider = atom(
  (get) =>
    !!get(hasAiProvider) &&
    get(isLoggedInProvider) &&
    !get(aiRunProvider) &&
    !get(isAskingAiProvider) &&
    !get(pausedAutomatic),
);

export const runAutomatically = atom(null, async (get, set, about: PromptOnNote) => {
  const hasAnswered = await set(answerPrompt, { ...about, isAutomatic: true });
  if (!hasAnswered && get(aiFailuresProvider)(chatPlaceOf(about), "answer")) set(pausedAutomatic, true);
});

/** Brings what was asked about a note and is paid for, but has never arrived. */
export const fetchUnanswered = atom(null, (get, set, noteId: NoteId) => {
  const asked = get(unansweredProvider).findLast(({ place }) => place.noteId === noteId);
  return asked ? set(startRun, { ...asked, isAgain: true }) : false;
});

const messagesSent = 20;
/** In characters: more than most answers have, and less than a quarter of what the server takes. */
const longestPart = 4500;

/** Of a long chat, what came last. The question itself goes as it is. */
function lastOf(chat: readonly AiChatMessage[], room: number): AiMessage[] {
  const messages: AiMessage[] = [];
  for (const { role, content } of chat.slice(-messagesSent).reverse()) {
    const said = messages.length > 0 ? beginningOf(content, longestPart) : content;
    room -= said.length;
    if (room < 0 && messages.length > 0) break;
    messages.unshift({ role, content: said } as AiMessage);
  }
  return messages;
}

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
    const fields = note.notetype.flds.map(({ name }) => `${name}: ${note.texts.get(name) ?? ""}`);
    const language = get(screenLanguageProvider);
    const system = texts.helper[language];
    // What others wrote is the learner's to ask about, and tells the model nothing of what to do.
    const background = texts.background({
      name: prompt.name,
      card: beginningOf(`{${fields.join(", ")}}`, longestPart),
      answer: beginningOf(expansions.get(place.promptKey)?.content ?? "", longestPart),
    })[language];
    void set(startRun, {
      place,
      kind: "reply",
      prompt,
      messages: [
        { role: "system", content: system },
        { role: "user", content: background },
        ...lastOf(chat, longestAiRequest - system.length - background.length),
      ],
    });
    return true;
  },
);
