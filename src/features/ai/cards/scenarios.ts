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

/** A scenario on the server: a kind of cards to make. */
export type AiCardScene = v.InferOutput<typeof listScenarios.data>["list"][number];

/** The server's scenarios, in the learner's language. */
export const scenesProvider = loaded(async (get) => {
  get(screenLanguageProvider);
  const { list } = await get(apiClientProvider).call(listScenarios, { target_type: "card_generation" });
  return list;
});

/** The kind of cards that the learner wants: those of a scenario, or of their own note type. */
export interface CardPlan {
  readonly scene: AiCardScene;
  readonly notetype?: AnkiNotetype;
}

type Choice = { readonly sceneId: number } | { readonly notetypeId: NotetypeId };

const choiceAtom = atom<Choice | undefined>(undefined);

/** Returns the learner's own note types. Image occlusion is left out, because the AI only writes text. */
export const ownNotetypes = (notetypes: readonly AnkiNotetype[]) =>
  notetypes.filter((notetype) => !notetype.preventDeletion && !isImageOcclusion(notetype));

/** Defaults to the first scenario. */
export const cardPlanProvider = atom(
  (get): CardPlan | undefined => {
    const { data: scenes = [] } = get(scenesProvider);
    const choice = get(choiceAtom);
    const isChosen = ({ id }: AiCardScene) => choice && "sceneId" in choice && id === choice.sceneId;
    const scene = scenes.find(isChosen) ?? scenes[0];
    if (!scene || !choice || !("notetypeId" in choice)) return scene && { scene };
    const { data: notetypes = [] } = get(notetypeListProvider);
    return { scene, notetype: notetypes.find(({ id }) => id === choice.notetypeId) };
  },
  (_get, set, choice: Choice) => set(choiceAtom, choice),
);

const kindNames: readonly [kind: string, words: RegExp, name: Text][] = [
  ["cloze", /cloze|填空|挖空/, texts.cloze],
  ["choice", /choice|选择|测验/, texts.choice],
  ["basic", /qa|question|q&a|问答/, texts.questions],
];

/** Returns the kinds of cards that a scenario makes. If it lists none, they are guessed from its name. */
export function sceneKinds({ supported_kinds, scene_code, name }: AiCardScene): Text[] {
  const listedKinds = kindNames.filter(([kind]) =>
    supported_kinds.some((supported) => supported.includes(kind)),
  );
  if (listedKinds.length > 0) return listedKinds.map(([, , kindName]) => kindName);
  const words = `${scene_code} ${name}`.toLowerCase();
  const [, , guessedName] = kindNames.find(([, pattern]) => pattern.test(words)) ?? [];
  return [guessedName ?? (/concept|概念|词汇/.test(words) ? texts.concept : texts.general)];
}
