import { useEffect, useMemo, useRef } from "react";
import type { NoteId } from "../../../core/db/ids";
import { useAtomValue, useSetAtom } from "../../../core/state/atom";
import { useLanguage } from "../../../core/ui/useText";
import type { DailyCardItem } from "../../cards/DailyCardItem";
import { type AiNote, aiNoteOf } from "../AiNote";
import { type AiPrompt, promptKey, promptsOfNotetypeProvider } from "../prompts/AiPromptRepository";
import { lastAnswerProvider } from "./aiRuns";
import { canRunAutomaticallyProvider, fetchUnanswered } from "./askAboutNote";
import { cardPrompts, formerPrompts } from "./cardPrompts";
import { type NoteAiExpansion, noteExpansionsProvider } from "./NoteAiExpansionRepository";

interface CardPrompts {
  readonly note: AiNote;
  /** For both sides. `visibleCardPrompts` filters them. */
  readonly prompts: readonly AiPrompt[];
  /** Prompts that are no longer offered, but have an answer that was paid for. */
  readonly former: readonly AiPrompt[];
  /** The stored prompts and answers have been read. */
  readonly isLoaded: boolean;
  answerTo(prompt: AiPrompt): NoteAiExpansion | undefined;
}

/**
 * Fetches a lost answer, once for each opened note, and again when a covered page comes back: the login may have
 * expired during the answer. Without a network, the next time tries again.
 */
function useUnanswered(noteId: NoteId) {
  const fetch = useSetAtom(fetchUnanswered);
  const canFetch = useAtomValue(canRunAutomaticallyProvider);
  const fetchedNoteId = useRef<NoteId>(undefined);
  useEffect(() => {
    if (!canFetch || fetchedNoteId.current === noteId) return;
    fetchedNoteId.current = noteId;
    void fetch(noteId);
  }, [canFetch, noteId, fetch]);
  useEffect(
    () => () => {
      fetchedNoteId.current = undefined;
    },
    [],
  );
}

/** Returns the prompts for a card and their stored answers. */
export function useCardPrompts(item: DailyCardItem): CardPrompts {
  const language = useLanguage();
  const note = useMemo(() => aiNoteOf(item), [item]);
  useUnanswered(note.id);
  const { data: storedPrompts } = useAtomValue(promptsOfNotetypeProvider(note.notetype.id));
  const { data: loadedAnswers } = useAtomValue(noteExpansionsProvider(note.id));
  const last = useAtomValue(lastAnswerProvider);
  const expansions = useMemo(() => {
    const isRead =
      !last || last.answer.noteId !== note.id || (loadedAnswers && loadedAnswers.change >= last.change);
    return isRead
      ? loadedAnswers?.answers
      : loadedAnswers && new Map(loadedAnswers.answers).set(last.answer.promptId, last.answer);
  }, [loadedAnswers, note, last]);
  const prompts = useMemo(
    () => (storedPrompts ? cardPrompts(storedPrompts, { notetype: note.notetype, language }) : []),
    [storedPrompts, note, language],
  );
  const former = useMemo(
    () => formerPrompts([...(expansions?.values() ?? [])], prompts),
    [expansions, prompts],
  );
  return {
    note,
    prompts,
    former,
    isLoaded: storedPrompts !== undefined && expansions !== undefined,
    answerTo: (prompt) => {
      const answer = expansions?.get(promptKey(prompt));
      return answer?.content.trim() ? answer : undefined;
    },
  };
}
