import type { Text } from "../../../core/text/Text";
import { listBlanks } from "../../render/listBlank";
import type { CardContentKind, CardContentSummary } from "./buildCardContentSummary";
import { cardTexts } from "./cardTexts";

const placeholders: readonly (readonly [CardContentKind, Text])[] = [
  ["imageOcclusion", cardTexts.maskedPicture],
  ["image", cardTexts.onlyPicture],
  ["video", cardTexts.onlyPicture],
  ["audio", cardTexts.onlyAudio],
  ["tts", cardTexts.onlyTts],
];

/** The first line of a card or note; one without words is called by what it holds. */
export function summaryTitle({ front, kinds }: CardContentSummary): Text {
  if (front) return { zh: front, en: front };
  return placeholders.find(([kind]) => kinds.includes(kind))?.[1] ?? cardTexts.untitledNote;
}

/** Notes that ask with a picture or a sound are told apart by their answers. */
export const noteTitle = (summary: CardContentSummary): Text =>
  !summary.front && summary.back.zh ? summary.back : summaryTitle(summary);

/** For a screen reader: blanks stay blank. */
export const spokenText = (text: string) => text.replace(listBlanks, "___");
