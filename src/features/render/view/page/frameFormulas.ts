import katexStyles from "katex/dist/katex.min.css?inline";
import { drawFormula } from "../native/drawFormula";
import { inlineStyleFiles } from "./inlineStyleFiles";

let styles: string | undefined;

/**
 * The style sheet for formulas, with its fonts inlined: the frame of a card cannot load the app's files. A
 * failure is not cached, so that the next card tries again.
 */
export async function formulaStyles(): Promise<string> {
  // Of the three formats of each font, one is enough.
  const css = katexStyles.replace(/,\s*url\([^)]*\)\s*format\("(?:woff|truetype)"\)/g, "");
  styles ??= await inlineStyleFiles(css, async (address) => (await fetch(address)).blob());
  return styles;
}

/** Returns a formula as HTML, or `undefined` if it is invalid. */
export function renderFormula(latex: string, isInline: boolean): string | undefined {
  try {
    return drawFormula(latex, isInline).innerHTML;
  } catch {
    return undefined;
  }
}
