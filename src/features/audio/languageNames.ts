/*
 * Reduces language tags to their first part and holds the display names for these parts. A full
 * tag must go through the function before the lookup: "zh_CN" becomes "zh", which is a key of the
 * table.
 */
import type { Text } from "../../core/text/Text";

/** Returns "en" for "en_US". */
export const primaryLanguageSubtag = (tag: string): string =>
  tag.trim().toLowerCase().replaceAll("_", "-").split("-", 1)[0]!;

/**
 * Keys are lowercase, without a region. A language that is not listed gives `undefined`.
 */
export const languageNames: Readonly<Record<string, Text>> = {
  zh: { zh: "中文", en: "Chinese" },
  en: { zh: "英语", en: "English" },
  ja: { zh: "日语", en: "Japanese" },
  ko: { zh: "韩语", en: "Korean" },
  yue: { zh: "粤语", en: "Cantonese" },
  fr: { zh: "法语", en: "French" },
  de: { zh: "德语", en: "German" },
  es: { zh: "西班牙语", en: "Spanish" },
  ru: { zh: "俄语", en: "Russian" },
  ar: { zh: "阿拉伯语", en: "Arabic" },
  it: { zh: "意大利语", en: "Italian" },
  pt: { zh: "葡萄牙语", en: "Portuguese" },
  th: { zh: "泰语", en: "Thai" },
  vi: { zh: "越南语", en: "Vietnamese" },
  id: { zh: "印尼语", en: "Indonesian" },
};
