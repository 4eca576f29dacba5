import { expect, it } from "vitest";
import { fitStylesToTheme } from "./fitStylesToTheme";

const usual = ".card { font-size: 20px; color: black; background-color: white; }";

it("replaces the default black on white by the colours of the theme, light or dark", () => {
  expect(fitStylesToTheme(usual, false)).toBe(
    ".card { font-size: 20px; color:var(--ink); background:transparent; }",
  );
  expect(fitStylesToTheme(usual, true)).not.toMatch(/black|white/);
});

it("makes colours that were chosen for a white card readable on a dark one", () => {
  const css = fitStylesToTheme(
    ".a { color: navy !important; border-color: red } .b { background: #ffe9a8 } .c{background:linear-gradient(#fff7e6, #ffe3ec)}",
    true,
  );
  expect(css).toContain("color:oklch(from navy clamp(var(--card-ink-from, 0), l");
  expect(css).toContain("border-color: red");
  expect(css).toMatch(/\.b \{ *background-color:#ffe9a8;color:oklch\(from #ffe9a8 [^;]*;--card-ink-from:0/);
  expect(css).toMatch(/\.c\{background:linear-gradient\(#fff7e6, #ffe3ec\);color:oklch\(from #fff7e6/);
});

it("replaces the text colour of a card only together with its background", () => {
  const night = ".nightMode b { color: pink }";
  expect(fitStylesToTheme(`.card { color: #111; background: white } ${night}`, true)).not.toMatch(
    /#111|white/,
  );
  const cream = `.card { color: black; background: #fffbe6 } ${night}`;
  expect(fitStylesToTheme(cream, true)).toBe(cream);
});

it("keeps text hidden that has the colour of its background, in either order", () => {
  for (const colors of ["color: #000; background: #000", "background: #000; color: #000"])
    expect(fitStylesToTheme(`.a { ${colors} }`, true)).toContain(colors);
  const gap = fitStylesToTheme(".a { color: transparent; background: #eee }", true);
  expect(gap.match(/[{;]\s*color:[^;]*/g)).toEqual([expect.stringContaining("from transparent")]);
});

it("resets the text colour if a rule removes the background", () => {
  expect(fitStylesToTheme(".a { background: none }", true)).toMatch(
    /background: none ?;color:inherit;--card-ink-from:inherit/,
  );
  expect(fitStylesToTheme(".a { color: red; background: none }", true)).not.toContain(
    "color:inherit;--card-ink",
  );
});

it("keeps background pictures", () => {
  const picture = `.a{background: linear-gradient(#fff7e6, red), url("data:image/png;base64,QQ==") center}`;
  expect(fitStylesToTheme(picture, true)).toContain(`${picture.slice(0, -1)};color:`);
});

it("keeps the colours of an author who has also chosen dark ones", () => {
  const css = ".word { color: navy } .nightMode .word { color: skyblue }";
  expect(fitStylesToTheme(css, true)).toBe(css);
});
