import { useState } from "react";
import { useAtomValue, useSetAtom } from "../../../core/state/atom";
import { useRetryOnReturn } from "../../../core/ui/useRetryOnReturn";
import { useText } from "../../../core/ui/useText";
import { notetypeDisplayName } from "../../notetypes/notetypeDisplayName";
import type { CardCount } from "./cardCount";
import { chooseScene } from "./chooseScene";
import { cardPlanProvider, scenesProvider } from "./scenarios";
import type { SourceMode } from "./sourceTexts";
import { texts } from "./texts";

/** The kind and the number of cards that the learner wants. */
export function useCardPlan(mode: SourceMode) {
  const say = useText();
  const scenes = useAtomValue(scenesProvider);
  const reloadScenes = useSetAtom(scenesProvider);
  useRetryOnReturn(scenes.error !== undefined, reloadScenes);
  const plan = useAtomValue(cardPlanProvider);
  const pickScene = useSetAtom(chooseScene);
  const [chosenCount, setCount] = useState<CardCount>();
  const placeholder = scenes.isLoading ? texts.loading : texts.noScenes;
  return {
    scene: plan?.notetype ? say(notetypeDisplayName(plan.notetype)) : (plan?.scene.name ?? say(placeholder)),
    changeScene: async () => {
      if (!plan) reloadScenes();
      else if (await pickScene()) setCount(undefined);
    },
    // For a document, the number of cards depends on its chunks.
    count: chosenCount ?? ((mode !== "document" && plan?.scene.default_count) || "adaptive"),
    setCount,
  };
}
