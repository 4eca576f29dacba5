import type { Text } from "../../../core/text/Text";

export const maskColours: readonly { fill: string; name: Text }[] = [
  { fill: "#ff5252", name: { zh: "红色", en: "Red" } },
  { fill: "#ffd54f", name: { zh: "黄色", en: "Yellow" } },
  { fill: "#66bb6a", name: { zh: "绿色", en: "Green" } },
  { fill: "#42a5f5", name: { zh: "蓝色", en: "Blue" } },
  { fill: "#ab47bc", name: { zh: "紫色", en: "Purple" } },
  { fill: "#ff9800", name: { zh: "橙色", en: "Orange" } },
  { fill: "#333333", name: { zh: "黑色", en: "Black" } },
];

/** Returns white or dark, whichever is readable on the colour. */
export function inkOn(fill: string): string {
  const channels = [1, 3, 5].map((start) => {
    const value = Number.parseInt(fill.slice(start, start + 2), 16) / 255;
    return value <= 0.04045 ? value / 12.92 : ((value + 0.055) / 1.055) ** 2.4;
  });
  const [red = 0, green = 0, blue = 0] = channels;
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue > 0.5 ? "#0f172a" : "#ffffff";
}
