import { useEffect, useRef, useSyncExternalStore } from "react";
import { useAtom, useAtomValue } from "../../core/state/atom";
import { storedJson } from "../../core/state/storedJson";
import { useOnOpen } from "../../core/ui/useOnOpen";
import type { Dictation } from "./Dictation";
import { mayLeaveProvider } from "./mayLeaveProvider";
import { recognizerHolderProvider } from "./recognizerHolderProvider";
import { isOfPhone } from "./sttModels";
import { useSttModels } from "./useSttModels";

/** What was said in a dictation that the phone ended: the next one goes on with it. */
const heardTextProvider = storedJson<string>("dictation_text");

/** Has a dictation heard by the chosen voice model, from the moment that both are ready until the sheet closes. */
export function useListening(dictation: Dictation) {
  const { manager, state: models } = useSttModels();
  const [mayLeave, setMayLeave] = useAtom(mayLeaveProvider);
  const holder = useAtomValue(recognizerHolderProvider);
  const { phase } = useSyncExternalStore(holder.subscribe, holder.getState);
  const state = useSyncExternalStore(dictation.subscribe, dictation.getState);
  const current = state.listening ? holder.heldModel() : manager.currentModel();
  const model = phase === "loading" ? undefined : current;

  const listen = async ({ knows = mayLeave, fromStart = false } = {}) => {
    // A download may end long after the sheet: nobody would give the memory back.
    if (dictation.isOver) return;
    const recognizer = await holder.assembleEngine();
    const current = manager.currentModel();
    if (!recognizer || !current || (isOfPhone(current) && !knows)) return;
    await (fromStart ? dictation.startOver(recognizer) : dictation.listen(recognizer));
  };
  const latest = useRef(listen);
  latest.current = listen;
  const [heard, keep] = useAtom(heardTextProvider);
  useOnOpen(() => dictation.write(heard ?? ""));
  useEffect(() => {
    // Once it is over, the text belongs to whoever asked for it.
    return dictation.subscribe(() => keep(dictation.isOver ? undefined : dictation.text));
  }, [dictation, keep]);
  useEffect(() => {
    void latest.current();
    return () => void dictation.finish().then(() => holder.onSheetClosed());
  }, [dictation, holder]);

  useEffect(() => {
    // Nobody expects to be heard by an app that they do not see.
    const rest = () => document.hidden && void dictation.pause();
    document.addEventListener("visibilitychange", rest);
    return () => document.removeEventListener("visibilitychange", rest);
  }, [dictation]);

  return {
    state,
    phase,
    model,
    manager,
    models,
    /** The phone's own recogniser may send the voice elsewhere: the learner decides once. */
    asksFirst: phase === "ready" && !mayLeave && model !== undefined && isOfPhone(model),
    agree() {
      setMayLeave(true);
      void listen({ knows: true });
    },
    listen: (how?: { fromStart: boolean }) => listen(how),
  };
}
