import type { Language } from "./Text";

/** Picks a language from the texts of a server. Their keys may be "zh-CN", "zh_cn" or "zh". */
export function pickLocalizedText(texts: Readonly<Record<string, string>> = {}, language: Language): string {
  const entries = Object.entries(texts).map(
    ([key, text]) => [key.toLowerCase().replace("_", "-"), text] as const,
  );
  const isInLanguage = ([key, text]: readonly [string, string]) =>
    (key === language || key.startsWith(`${language}-`)) && text.trim() !== "";
  return entries.find(isInLanguage)?.[1] ?? "";
}
