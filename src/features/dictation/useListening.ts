import { useEffect, useRef, useSyncExternalStore } from "react";
import { useAtom, useAtomValue } from "../../core/state/atom";
import { storedJson } from "../../core/state/storedJson";
import { useOnOpen } from "../../core/ui/useOnOpen";
import type { Dictation } from "./Dictation";
import { mayLeaveProvider } from "./mayLeaveProvider";
import { recognizerHolderProvider } from "./recognizerHolderProvider";
import { isPhoneModel } from "./sttModels";
import { useSttModels } from "./useSttModels";

/** The text of a dictation during which the phone closed the app. The next one continues it. */
const savedTextProvider = storedJson<string>("dictation_text");

/** Lets the current voice model listen to a dictation, from when both are ready until the sheet closes. */
export function useListening(dictation: Dictation) {
  const { manager, state: models } = useSttModels();
  const [mayLeave, setMayLeave] = useAtom(mayLeaveProvider);
  const holder = useAtomValue(recognizerHolderProvider);
  const { phase } = useSyncExternalStore(holder.subscribe, holder.getState);
  const state = useSyncExternalStore(dictation.subscribe, dictation.getState);
  const current = state.listening ? holder.heldModel() : manager.currentModel();
  const model = phase === "loading" ? undefined : current;

  const listen = async ({ hasAgreed = mayLeave, fromStart = false } = {}) => {
    // A download may end long after the sheet was closed. Nothing would release the recognizer then.
    if (dictation.isOver) return;
    const recognizer = await holder.assembleEngine();
    const current = manager.currentModel();
    // During a long download, the learner may have gone to another app.
    if (!recognizer || !current || document.hidden || (isPhoneModel(current) && !hasAgreed)) return;
    await (fromStart ? dictation.startOver(recognizer) : dictation.listen(recognizer));
  };
  const latest = useRef(listen);
  latest.current = listen;
  const [savedText, saveText] = useAtom(savedTextProvider);
  useOnOpen(() => dictation.write(savedText ?? ""));
  useEffect(() => {
    // After the dictation, the text belongs to the caller.
    return dictation.subscribe(() => saveText(dictation.isOver ? undefined : dictation.text));
  }, [dictation, saveText]);
  useEffect(() => {
    // Another page may cover the sheet for a while, such as today's cards after a tap on the study reminder.
    void latest.current();
    return () => holder.onSheetClosed(dictation.pause());
  }, [dictation, holder]);

  useEffect(() => {
    // Pauses in the background: learners do not expect a hidden app to listen.
    const pauseIfHidden = () => document.hidden && void dictation.pause();
    document.addEventListener("visibilitychange", pauseIfHidden);
    return () => document.removeEventListener("visibilitychange", pauseIfHidden);
  }, [dictation]);

  return {
    state,
    phase,
    model,
    manager,
    models,
    /** The phone's own recognizer may send speech to a server, so the learner must agree once. */
    needsAgreement: phase === "ready" && !mayLeave && model !== undefined && isPhoneModel(model),
    agree() {
      setMayLeave(true);
      void listen({ hasAgreed: true });
    },
    listen: (how?: { fromStart: boolean }) => listen(how),
  };
}
