import { readFileSync } from "node:fs";
import { expect, it } from "vitest";

const css = readFileSync(new URL("./theme.css", import.meta.url), "utf8");

function themeColours(theme: string): Map<string, string> {
  const block = css.slice(css.indexOf(`[data-theme="${theme}"] {`)).split("}")[0] ?? "";
  return new Map([...block.matchAll(/--([\w-]+): (#\w{6});/g)].map(([, name = "", hex = ""]) => [name, hex]));
}

function luminance(hex: string): number {
  const [red = 0, green = 0, blue = 0] = [1, 3, 5].map((at) => {
    const share = Number.parseInt(hex.slice(at, at + 2), 16) / 255;
    return share <= 0.03928 ? share / 12.92 : ((share + 0.055) / 1.055) ** 2.4;
  });
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
}

const textsOnAreas = {
  ink: ["page", "surface", "raised", "brand-soft"],
  muted: ["page", "surface", "raised", "bar"],
  "brand-text": ["page", "surface", "brand-soft"],
  "on-brand": ["brand-fill", "brand-2"],
  "success-text": ["surface", "success-soft"],
  "warning-text": ["surface", "warning-soft"],
  danger: ["surface", "danger-soft"],
  teal: ["teal-soft"],
  "accent-text": ["bar"],
};

it.each(["light", "dark", "natural"])("all texts of the %s theme have enough contrast", (theme) => {
  const colours = themeColours(theme);
  const tooFaint = Object.entries(textsOnAreas).flatMap(([text, areas]) =>
    areas.flatMap((area) => {
      const [low = 0, high = 0] = [text, area]
        .map((name) => luminance(colours.get(name) ?? ""))
        .sort((a, b) => a - b);
      const contrast = (high + 0.05) / (low + 0.05);
      return contrast >= 4.5 ? [] : `${text} on ${area}: ${contrast.toFixed(2)}`;
    }),
  );
  expect(tooFaint).toEqual([]);
});
