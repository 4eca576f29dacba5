import katexStyles from "katex/dist/katex.min.css?inline";
import { drawFormula } from "../native/drawFormula";
import { inlineStyleFiles } from "./inlineStyleFiles";

let styles: Promise<string> | undefined;

/** The style sheet of formulas with its fonts inside: the frame of a card cannot load the app's files. */
export function formulaStyles(): Promise<string> {
  // One of the three formats of each font is enough.
  const css = katexStyles.replace(/,\s*url\([^)]*\)\s*format\("(?:woff|truetype)"\)/g, "");
  styles ??= inlineStyleFiles(css, async (address) => (await fetch(address)).blob());
  return styles;
}

/** A formula as HTML, or nothing for one that cannot be set. */
export function renderFormula(latex: string, isInline: boolean): string | undefined {
  try {
    return drawFormula(latex, isInline).innerHTML;
  } catch {
    return undefined;
  }
}
