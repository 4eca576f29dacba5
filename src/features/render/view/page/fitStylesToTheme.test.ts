import { expect, it } from "vitest";
import { fitStylesToTheme } from "./fitStylesToTheme";

const usual = ".card { font-size: 20px; color: black; background-color: white; }";

it("leaves the usual black on white to the theme, by day and by night", () => {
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

it("gives a card whose white ground goes the theme's ink, and leaves both where the ground stays", () => {
  const night = ".nightMode b { color: pink }";
  expect(fitStylesToTheme(`.card { color: #111; background: white } ${night}`, true)).not.toMatch(
    /#111|white/,
  );
  const cream = `.card { color: black; background: #fffbe6 } ${night}`;
  expect(fitStylesToTheme(cream, true)).toBe(cream);
});

it("leaves covered what its author covered, whichever colour stands first", () => {
  for (const colors of ["color: #000; background: #000", "background: #000; color: #000"])
    expect(fitStylesToTheme(`.a { ${colors} }`, true)).toContain(colors);
  const gap = fitStylesToTheme(".a { color: transparent; background: #eee }", true);
  expect(gap.match(/[{;]\s*color:[^;]*/g)).toEqual([expect.stringContaining("from transparent")]);
});

it("lets a rule take back the ground of another, with its ink", () => {
  expect(fitStylesToTheme(".a { background: none }", true)).toMatch(
    /background: none ?;color:inherit;--card-ink-from:inherit/,
  );
  expect(fitStylesToTheme(".a { color: red; background: none }", true)).not.toContain(
    "color:inherit;--card-ink",
  );
});

it("leaves pictures behind a text whole", () => {
  const picture = `.a{background: linear-gradient(#fff7e6, red), url("data:image/png;base64,QQ==") center}`;
  expect(fitStylesToTheme(picture, true)).toContain(`${picture.slice(0, -1)};color:`);
});

it("keeps the colours of an author who thought of the night", () => {
  const css = ".word { color: navy } .nightMode .word { color: skyblue }";
  expect(fitStylesToTheme(css, true)).toBe(css);
});
