/** The rule that every note type begins with: black text on a white card. */
const cardRule = /(?<=^|[},\s])\.card\s*\{[^{}]*\}/g;

/**
 * The style sheet of a note type, with the usual black on white left to the app's theme. In the dark, a sheet that paints
 * grounds of its own and knows no night keeps its white card: its texts were chosen for it.
 */
export function fitStylesToTheme(css: string, isDark: boolean): string {
  const rest = css.replace(cardRule, "");
  const isPaper = isDark && /\bbackground(-color)?\s*:/i.test(rest) && !/night_?mode/i.test(css);
  if (isPaper) return `:root{color-scheme:light}.card{color:#1e293b;background:#fff}\n${css}`;
  return css.replace(cardRule, (rule) =>
    rule
      .replace(/\bcolor\s*:\s*(?:black|#000(?:000)?)\b/gi, "color:var(--ink)")
      .replace(/\bbackground(?:-color)?\s*:\s*(?:white|#fff(?:fff)?)\b/gi, "background:transparent"),
  );
}
