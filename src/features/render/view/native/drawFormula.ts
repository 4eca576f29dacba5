import katex from "katex";
import "katex/contrib/mhchem";

/** Far more than a formula that is read needs; what lies beyond takes the browser seconds, or down with it. */
const longestSource = 5_000;
const longestMarkup = 150_000;
const deepestNesting = 250;

/** What is drawn in one go, also when a card brings hundreds of them. */
const longestTogether = 1_500_000;
const pauseMs = 2000;
let together = { length: 0, since: 0 };

/** A short text can grow without end by what it defines. */
const definition = /\\(?:[egx]?def|let|futurelet|(?:re)?newcommand|providecommand)(?![a-z])/i;
const longestWithDefinitions = 500;

/**
 * A formula, not yet part of the page. Throws for one that cannot be set. They come out of decks: no links or pictures in
 * them, no boxes larger than the card, nothing that would hold up the page.
 */
export function drawFormula(latex: string, isInline: boolean): HTMLElement {
  const hasDefinitions = definition.test(latex);
  if (latex.length > (hasDefinitions ? longestWithDefinitions : longestSource))
    throw new Error("This formula is too long");
  const now = performance.now();
  if (now - together.since > pauseMs) together = { length: 0, since: now };
  if (together.length > longestTogether) throw new Error("These are too many formulas at once");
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
  together.length += markup.length;
  if (markup.length > longestMarkup || nestingOf(markup) > deepestNesting)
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
