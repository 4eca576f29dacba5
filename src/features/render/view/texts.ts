/*
 * Bilingual message for a card side with nothing to show.
 */
import type { Texts } from "../../../core/text/Text";

export const texts = {
  nothingToShow: { zh: "无可展示的 HTML 内容", en: "This side of the card is empty" },
} satisfies Texts;
