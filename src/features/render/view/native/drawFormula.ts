import katex from "katex";
import "katex/contrib/mhchem";

/** Far more than a real formula needs. Larger ones would freeze or crash the browser. */
const maxSourceLength = 5_000;
const maxMarkupLength = 150_000;
const maxNesting = 250;

/** The limit for all formulas within two seconds. A card may contain hundreds. */
const maxRecentLength = 1_500_000;
const windowMs = 2000;
let recent = { length: 0, since: 0 };

/** With definitions of its own, a short formula can expand without end. */
const definition = /\\(?:[egx]?def|let|futurelet|(?:re)?newcommand|providecommand)(?![a-z])/i;
const maxLengthWithDefinitions = 500;

/**
 * Draws a formula into a detached element. Throws if the formula is invalid. Formulas in decks are untrusted:
 * they get no links or pictures, no boxes larger than the card, and nothing that freezes the page.
 */
export function drawFormula(latex: string, isInline: boolean): HTMLElement {
  const hasDefinitions = definition.test(latex);
  if (latex.length > (hasDefinitions ? maxLengthWithDefinitions : maxSourceLength))
    throw new Error("This formula is too long");
  const now = performance.now();
  if (now - recent.since > windowMs) recent = { length: 0, since: now };
  if (recent.length > maxRecentLength) throw new Error("Too many formulas at once");
  const formula = document.createElement("span");
  katex.render(latex, formula, {
    displayMode: !isInline,
    throwOnError: true,
    strict: "ignore",
    trust: false,
    maxSize: 20,
    maxExpand: hasDefinitions ? 100 : 500,
  });
  const markup = formula.innerHTML;
  recent.length += markup.length;
  if (markup.length > maxMarkupLength || nestingOf(markup) > maxNesting)
    throw new Error("This formula is too large");
  return formula;
}

function nestingOf(markup: string): number {
  let depth = 0;
  let deepest = 0;
  for (const [, closing] of markup.matchAll(/<(\/?)/g)) {
    depth += closing ? -1 : 1;
    deepest = Math.max(deepest, depth);
  }
  return deepest;
}
