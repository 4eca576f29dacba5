import type { Language } from "./Text";

/** From texts that a server sends by language. Their keys may say "zh-CN", "zh_cn" or only "zh". */
export function pickLocalizedText(texts: Readonly<Record<string, string>> = {}, language: Language): string {
  const entries = Object.entries(texts).map(
    ([key, text]) => [key.toLowerCase().replace("_", "-"), text] as const,
  );
  const isThis = ([key, text]: readonly [string, string]) =>
    (key === language || key.startsWith(`${language}-`)) && text.trim() !== "";
  return entries.find(isThis)?.[1] ?? "";
}
