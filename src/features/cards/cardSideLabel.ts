import type { AnkiNotetype } from "../../core/db/notetypes/AnkiNotetype";
import {
  isBasicTypeAnswer,
  isChoice,
  isCloze,
  isImageOcclusion,
} from "../../core/db/notetypes/notetypeKinds";
import type { Text } from "../../core/text/Text";

type Sides = readonly [front: Text, back: Text];

const questionAndAnswer: Sides = [
  { zh: "题目", en: "QUESTION" },
  { zh: "答案", en: "ANSWER" },
];
/** The first match counts. */
const sidesByKind: readonly (readonly [isOfKind: (notetype: AnkiNotetype) => boolean, sides: Sides])[] = [
  [isChoice, questionAndAnswer],
  [
    isImageOcclusion,
    [
      { zh: "遮挡", en: "OCCLUSION" },
      { zh: "原图", en: "ORIGINAL" },
    ],
  ],
  [
    isCloze,
    [
      { zh: "挖空", en: "CLOZE" },
      { zh: "完整", en: "FULL" },
    ],
  ],
  [isBasicTypeAnswer, questionAndAnswer],
];
const frontAndBack: Sides = [
  { zh: "正面", en: "FRONT" },
  { zh: "背面", en: "BACK" },
];

/** Returns the label for a side of a card, which depends on the kind of its note type. */
export function cardSideLabel(notetype: AnkiNotetype, isBack: boolean): Text {
  const [, sides] = sidesByKind.find(([isOfKind]) => isOfKind(notetype)) ?? [undefined, frontAndBack];
  return sides[isBack ? 1 : 0];
}
