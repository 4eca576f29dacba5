import { useEffect, useRef } from "react";
import { useAtomValue, useSetAtom } from "../../../core/state/atom";
import { hasWords } from "../AiNote";
import { promptKey } from "../prompts/AiPromptRepository";
import { canRunAutomaticallyProvider, runAutomatically } from "./askAboutNote";
import type { useCardPrompts } from "./useCardPrompts";

/**
 * Runs and opens the prompt that is set to run automatically, once per card. Does nothing after the learner
 * has opened or closed one themselves.
 */
export function useAutomaticPrompt(
  { note, prompts, isLoaded, answerTo }: ReturnType<typeof useCardPrompts>,
  hasChosen?: { readonly current: boolean },
  open?: (key: string) => void,
) {
  const canRun = useAtomValue(canRunAutomaticallyProvider);
  const run = useSetAtom(runAutomatically);
  const opened = useRef(new Set<string>());
  const prompt = prompts.find(({ autoExecute }) => autoExecute);
  const isAnswered = !!prompt && !!answerTo(prompt);
  useEffect(() => {
    if (!prompt || !isLoaded || hasChosen?.current || !hasWords(note)) return;
    const key = promptKey(prompt);
    if (opened.current.has(key) || !(isAnswered || canRun)) return;
    opened.current.add(key);
    open?.(key);
    if (!isAnswered) void run({ note, prompt });
  }, [prompt, isLoaded, isAnswered, canRun, note, hasChosen, open, run]);
}
