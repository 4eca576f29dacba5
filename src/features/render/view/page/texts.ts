/*
 * Bilingual wording for the dialog that `openWebPage` shows before opening a link.
 */
import type { Texts } from "../../../../core/text/Text";

export const texts = {
  openPage: { zh: "打开这个网页？", en: "Open this web page?" },
  open: { zh: "打开", en: "Open" },
} satisfies Texts;
