import { appDatabaseProvider } from "../../../core/db/appDatabaseProvider";
import { AnkiNotetypeRepository } from "../../../core/db/notetypes/AnkiNotetypeRepository";
import { atom } from "../../../core/state/atom";
import { sameInBoth } from "../../../core/text/Text";
import { navigatorProvider } from "../../../core/ui/navigator/navigatorProvider";
import { showChoiceSheet } from "../../../core/ui/navigator/showChoiceSheet";
import { notetypeDisplayName } from "../../notetypes/notetypeDisplayName";
import { cardPlanProvider, ownNotetypes, sceneKinds, scenesProvider } from "./scenarios";
import { texts } from "./texts";

/** Asks the learner what kind of cards to make. Returns false if they cancel. */
export const chooseScene = atom(null, async (get, set): Promise<boolean> => {
  const scenes = get(scenesProvider).data ?? [];
  const notetypes = ownNotetypes(await AnkiNotetypeRepository.getAllNotetypes(get(appDatabaseProvider)));
  const plan = get(cardPlanProvider);
  const options = [
    ...scenes.map((scene) => {
      const kinds = sceneKinds(scene);
      const detail = { zh: kinds.map(({ zh }) => zh).join(" · "), en: kinds.map(({ en }) => en).join(" · ") };
      return {
        value: `scene ${scene.id}`,
        title: sameInBoth(scene.name),
        ...(detail.zh !== scene.name && { detail }),
        choose: () => set(cardPlanProvider, { sceneId: scene.id }),
      };
    }),
    ...notetypes.map((notetype) => ({
      value: `type ${notetype.id}`,
      title: texts.ownType(notetypeDisplayName(notetype)),
      detail: sameInBoth(notetype.flds.map((field) => field.name).join(" · ")),
      choose: () => set(cardPlanProvider, { notetypeId: notetype.id }),
    })),
  ];
  const value = await showChoiceSheet(get(navigatorProvider), {
    title: texts.chooseScene,
    selected: plan && (plan.notetype ? `type ${plan.notetype.id}` : `scene ${plan.scene.id}`),
    options,
  });
  const option = options.find((each) => each.value === value);
  option?.choose();
  return option !== undefined;
});
