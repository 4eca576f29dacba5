import type * as v from "valibot";
import type { NotetypeId } from "../../../core/db/ids";
import type { AnkiNotetype } from "../../../core/db/notetypes/AnkiNotetype";
import { isImageOcclusion } from "../../../core/db/notetypes/notetypeKinds";
import { notetypeListProvider } from "../../../core/db/notetypes/notetypeListProvider";
import { apiClientProvider } from "../../../core/net/apiClientProvider";
import { listScenarios } from "../../../core/net/contract/ai";
import { atom } from "../../../core/state/atom";
import { screenLanguageProvider } from "../../../core/state/effectiveLocaleProvider";
import { loaded } from "../../../core/state/loaded";
import type { Text } from "../../../core/text/Text";
import { texts } from "./texts";

/** What kind of cards to make. */
export type AiCardScene = NonNullable<v.InferOutput<typeof listScenarios.data>["list"]>[number];

/** In the learner's language. */
export const scenesProvider = loaded(async (get) => {
  get(screenLanguageProvider);
  const { list } = await get(apiClientProvider).call(listScenarios, { target_type: "card_generation" });
  return list ?? [];
});

/** The cards that the learner wants: as a scene makes them, or of a note type of their own. */
export interface CardPlan {
  readonly scene: AiCardScene;
  readonly notetype?: AnkiNotetype;
}

type Choice = { readonly sceneId: number } | { readonly notetypeId: NotetypeId };

const chosen = atom<Choice | undefined>(undefined);

/** Types of the learner's own whose fields hold texts. */
export const ownNotetypes = (notetypes: readonly AnkiNotetype[]) =>
  notetypes.filter((notetype) => !notetype.preventDeletion && !isImageOcclusion(notetype));

/** The first scene, until the learner chooses something else. */
export const cardPlanProvider = atom(
  (get): CardPlan | undefined => {
    const { data: scenes = [] } = get(scenesProvider);
    const choice = get(chosen);
    const isChosen = ({ id }: AiCardScene) => choice && "sceneId" in choice && id === choice.sceneId;
    const scene = scenes.find(isChosen) ?? scenes[0];
    if (!scene || !choice || !("notetypeId" in choice)) return scene && { scene };
    const { data: notetypes = [] } = get(notetypeListProvider);
    return { scene, notetype: notetypes.find(({ id }) => id === choice.notetypeId) };
  },
  (_get, set, choice: Choice) => set(chosen, choice),
);

const kindNames: readonly [kind: string, words: RegExp, name: Text][] = [
  ["cloze", /cloze|填空|挖空/, texts.cloze],
  ["choice", /choice|选择|测验/, texts.choice],
  ["basic", /qa|question|q&a|问答/, texts.questions],
];

/** The kinds of cards that a scene makes; where it does not say, its name does. */
export function sceneKinds({ supported_kinds, scene_code, name }: AiCardScene): Text[] {
  const said = kindNames.filter(([kind]) => supported_kinds?.some((supported) => supported.includes(kind)));
  if (said.length > 0) return said.map(([, , kindName]) => kindName);
  const words = `${scene_code} ${name}`.toLowerCase();
  const [, , guessed] = kindNames.find(([, pattern]) => pattern.test(words)) ?? [];
  return [guessed ?? (/concept|概念|词汇/.test(words) ? texts.concept : texts.general)];
}
