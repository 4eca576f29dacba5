import type { EditorView } from "prosemirror-view";
import { useCallback, useEffect, useRef, useState } from "react";
import { appDatabaseProvider } from "../../../core/db/appDatabaseProvider";
import { unsavedMediaProvider } from "../../../core/db/UnsavedMedia";
import { useAtomValue, useSetAtom } from "../../../core/state/atom";
import { preferenceStoreProvider } from "../../../core/state/services";
import { AppToast } from "../../../core/ui/AppToast";
import { type CreateCardState, nextNote } from "../CreateCardState";
import { draftTexts, dropDraft, keepDraft } from "../cardDrafts";
import { rememberChoices } from "../lastCard";
import { type CardProblem, findProblem, saveCard } from "../saveCard";
import { texts } from "../texts";

interface SaveOptions {
  /** An empty note like this one is written next. */
  readonly goesOn: boolean;
  /** The field that has the keyboard. */
  readonly writing?: EditorView;
}

const draftAfterMs = 250;

/** A note while it is written: kept as a draft all the time, and stored when the learner says so. */
export function useCardForm(start: CreateCardState) {
  const store = useSetAtom(saveCard);
  const preferences = useAtomValue(preferenceStoreProvider);
  const database = useAtomValue(appDatabaseProvider);
  const media = useAtomValue(unsavedMediaProvider);
  const [state, setState] = useState(start);
  const [problem, setProblem] = useState<CardProblem>();
  const [isSaving, setSaving] = useState(false);
  /** Ahead of what is drawn while another page covers the form, such as the one on which masks are made. */
  const latest = useRef(state);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const isBusy = useRef(false);
  /** What the editor holds is stored, so there is nothing left to keep. */
  const isStored = useRef(false);
  /** The empty note that a save has left. */
  const next = useRef<CreateCardState>(undefined);

  const keep = useCallback(() => {
    clearTimeout(timer.current);
    if (!isStored.current) keepDraft(preferences, latest.current);
  }, [preferences]);
  const show = (next: CreateCardState) => {
    latest.current = next;
    setState(next);
    clearTimeout(timer.current);
    timer.current = setTimeout(keep, draftAfterMs);
  };

  useEffect(() => {
    // A call may come at any moment, and the phone may end the app behind it.
    document.addEventListener("visibilitychange", keep);
    return () => {
      document.removeEventListener("visibilitychange", keep);
      keep();
    };
  }, [keep]);

  const sweep = () => void media.sweep(database, draftTexts(preferences));

  return {
    state,
    problem,
    isSaving,
    latest: () => latest.current,
    change(change: (state: CreateCardState) => CreateCardState) {
      show(change(latest.current));
      setProblem(undefined);
    },
    /** Gives up what was typed, and shows the note as it is stored, or a new one. */
    throwAway(fresh: CreateCardState) {
      dropDraft(preferences, state.noteId);
      show(fresh);
      sweep();
    },
    /**
     * Gives back the field in which something has to be mended, if there is one. After a save, the form holds an empty
     * note like the one before, if the learner goes on.
     */
    async save({ goesOn, writing }: SaveOptions): Promise<{ isSaved: boolean; position?: number }> {
      if (isBusy.current) return { isSaved: false };
      isBusy.current = true;
      setSaving(true);
      try {
        if (writing?.composing) await finishComposition(writing);
        const note = latest.current;
        // The second tap of a double tap, or the learner has written the last card.
        if (note === next.current) return { isSaved: true };
        const found = findProblem(note);
        setProblem(found);
        if (found) return { isSaved: false, position: found.position };
        // Whatever comes of it, nothing is lost.
        keep();
        const outcome = await store(note);
        if (!outcome.ok) {
          setProblem({ text: outcome.error });
          if (outcome.reason === "noteGone")
            show({ ...latest.current, noteId: undefined, stored: undefined });
          return { isSaved: false };
        }
        dropDraft(preferences, note.noteId);
        if (note.noteId === undefined) rememberChoices(preferences, note);
        AppToast.showSuccess(note.noteId === undefined ? texts.created : texts.updated);
        if (goesOn) {
          const following = nextNote(note, latest.current);
          next.current = latest.current === note ? following : undefined;
          show(following);
        } else isStored.current = true;
        sweep();
        return { isSaved: true };
      } finally {
        isBusy.current = false;
        setSaving(false);
      }
    },
  };
}

/** A keyboard may still hold the last word; it gives it back when the field loses the focus for a moment. */
async function finishComposition({ dom }: EditorView) {
  dom.blur();
  dom.focus();
  await new Promise((resolve) => setTimeout(resolve, 30));
}
