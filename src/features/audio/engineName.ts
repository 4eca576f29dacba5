/*
 * Turns the identifier of a speech engine into a name in Chinese and English. The patterns are
 * tried from top to bottom, and an identifier that matches none, even an empty one, gets the name
 * of the default engine.
 */
import type { Text } from "../../core/text/Text";

/**
 * The first match wins, so a new pattern that overlaps another must stand before it if it is more
 * specific.
 */
const makers: readonly (readonly [names: RegExp, Text])[] = [
  [/google/i, { zh: "Google 语音引擎服务", en: "Google Text-to-Speech Engine" }],
  [/samsung/i, { zh: "三星语音引擎 (Samsung TTS)", en: "Samsung TTS Engine" }],
  [/xiaomi|miui/i, { zh: "小米/小爱语音引擎", en: "Xiaomi / XiaoAi Speech Engine" }],
  [/huawei|hicloud/i, { zh: "华为小艺语音引擎", en: "Huawei Xiaoyi Speech Engine" }],
  [/oppo|coloros/i, { zh: "OPPO 语音服务", en: "OPPO Speech Service" }],
  [/vivo/i, { zh: "vivo 语音服务", en: "vivo Speech Service" }],
  [/apple|siri/i, { zh: "Apple 系统内置语音", en: "Apple built-in speech" }],
];

/** Returns a readable name for the phone's speech engine, given the identifier from the browser. */
export const engineName = (identifier: string): Text =>
  makers.find(([names]) => names.test(identifier))?.[1] ?? {
    zh: "系统默认引擎",
    en: "System default engine",
  };
