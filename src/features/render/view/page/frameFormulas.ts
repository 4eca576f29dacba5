import katexStyles from "katex/dist/katex.min.css?inline";
import { drawFormula } from "../native/drawFormula";
import { inlineStyleFiles } from "./inlineStyleFiles";

let styles: Promise<string> | undefined;

/**
 * The style sheet for formulas, with its fonts inlined: the frame of a card cannot load the app's files. All
 * cards share it. After a failure, the next card tries again.
 */
export function formulaStyles(): Promise<string> {
  styles ??= loadStyles().catch((error) => {
    styles = undefined;
    throw error;
  });
  return styles;
}

function loadStyles(): Promise<string> {
  // Of the three formats of each font, one is enough.
  const css = katexStyles.replace(/,\s*url\([^)]*\)\s*format\("(?:woff|truetype)"\)/g, "");
  return inlineStyleFiles(css, async (address) => (await fetch(address)).blob());
}

/** Returns a formula as HTML, or `undefined` if it is invalid. */
export function renderFormula(latex: string, isInline: boolean): string | undefined {
  try {
    return drawFormula(latex, isInline).innerHTML;
  } catch {
    return undefined;
  }
}
