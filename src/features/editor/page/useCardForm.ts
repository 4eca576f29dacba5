import { useCallback, useEffect, useRef, useState } from "react";
import type { NoteId } from "../../../core/db/ids";
import { atom, useAtomValue, useSetAtom } from "../../../core/state/atom";
import { preferenceStoreProvider } from "../../../core/state/services";
import { AppToast } from "../../../core/ui/AppToast";
import { type CreateCardState, nextNote } from "../CreateCardState";
import { dropDraft, keepDraft } from "../cardDrafts";
import { rememberChoices } from "../lastCard";
import { type CardProblem, findProblem, saveCard } from "../saveCard";
import { texts } from "../texts";

const draftAfterMs = 250;

/** For each note, the `isReturning` of the form that showed it last. */
const lastFormsProvider = atom(new Map<NoteId | undefined, object>());

/**
 * The state of the card form. Stores a draft after each change, and the note when the learner saves it.
 *
 * @param onOutdated Called when the form returns after the same note was open in another one above it. The player can
 * be opened from a form, and leads to its card.
 */
export function useCardForm(start: CreateCardState, onOutdated: () => void) {
  const saveNote = useSetAtom(saveCard);
  const lastForms = useAtomValue(lastFormsProvider);
  const preferences = useAtomValue(preferenceStoreProvider);
  const { noteId } = start;
  const [state, setState] = useState(start);
  const [problem, setProblem] = useState<CardProblem>();
  const [isSaving, setSaving] = useState(false);
  /** The latest state. React renders it later while another page covers the form, such as the mask editor. */
  const latest = useRef(state);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const isBusy = useRef(false);
  /** Set after a save that closes the form, or when it is outdated, so that no new draft is stored. */
  const isFinished = useRef(false);
  const isReturning = useRef(false);
  /** The empty note after a save. */
  const emptyNote = useRef<CreateCardState>(undefined);

  const storeDraft = useCallback(() => {
    clearTimeout(timer.current);
    if (!isFinished.current) keepDraft(preferences, latest.current);
  }, [preferences]);
  const update = (next: CreateCardState) => {
    latest.current = next;
    setState(next);
    clearTimeout(timer.current);
    timer.current = setTimeout(storeDraft, draftAfterMs);
  };

  useEffect(() => {
    if (isReturning.current && lastForms.get(noteId) !== isReturning) {
      isFinished.current = true;
      return onOutdated();
    }
    isReturning.current = true;
    lastForms.set(noteId, isReturning);
    // The phone may close the app in the background, for example during a call.
    document.addEventListener("visibilitychange", storeDraft);
    return () => {
      document.removeEventListener("visibilitychange", storeDraft);
      storeDraft();
    };
  }, [storeDraft, lastForms, noteId, onOutdated]);

  return {
    state,
    problem,
    isSaving,
    latest: () => latest.current,
    change(change: (state: CreateCardState) => CreateCardState) {
      update(change(latest.current));
      setProblem(undefined);
    },
    /** Discards the changes, and shows the stored note or a new one. */
    discard(fresh: CreateCardState) {
      dropDraft(preferences, state.noteId);
      update(fresh);
      setProblem(undefined);
    },
    /**
     * Saves the note. Returns the field with a problem if there is one. With `startsNew`, the form then shows
     * a new note of the same kind.
     */
    async save({ startsNew }: { startsNew: boolean }): Promise<{ isSaved: boolean; position?: number }> {
      // A double tap may reach the form after the note was saved, before the page has closed.
      if (isBusy.current || isFinished.current) return { isSaved: false };
      isBusy.current = true;
      setSaving(true);
      try {
        const note = latest.current;
        // Nothing to save: a double tap, or the learner has finished the last card.
        if (note === emptyNote.current) return { isSaved: true };
        const newProblem = findProblem(note);
        setProblem(newProblem);
        if (newProblem) return { isSaved: false, position: newProblem.position };
        // Stores the draft first, so that a failed save loses nothing.
        storeDraft();
        const outcome = await saveNote(note);
        if (!outcome.ok) {
          setProblem({ text: outcome.error });
          if (outcome.reason === "noteGone")
            update({ ...latest.current, noteId: undefined, stored: undefined });
          return { isSaved: false };
        }
        dropDraft(preferences, note.noteId);
        if (note.noteId === undefined) rememberChoices(preferences, note);
        AppToast.showSuccess(note.noteId === undefined ? texts.created : texts.updated);
        if (startsNew) {
          const following = nextNote(note, latest.current);
          emptyNote.current = latest.current === note ? following : undefined;
          update(following);
        } else isFinished.current = true;
        return { isSaved: true };
      } finally {
        isBusy.current = false;
        setSaving(false);
      }
    },
  };
}
