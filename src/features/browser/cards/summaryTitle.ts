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

/** The title of a card or note in a list. Without any text, it names the content, such as "[Image]". */
export function summaryTitle({ front, kinds }: CardContentSummary): Text {
  if (front) return { zh: front, en: front };
  return placeholders.find(([kind]) => kinds.includes(kind))?.[1] ?? cardTexts.untitledNote;
}

/** The title of a note. If its front has no text, the back is used, so that such notes differ. */
export const noteTitle = (summary: CardContentSummary): Text =>
  !summary.front && summary.back.zh ? summary.back : summaryTitle(summary);

/** The text for screen readers. It does not reveal the answers of blanks. */
export const spokenText = (text: string) => text.replace(listBlanks, "___");
