const fence = /^ {0,3}(`{3,}|~{3,}|\$\$)/;
const listItem = /^ {0,3}(?:[-*+]|\d{1,9}[.)])(?:\s|$)/;

/**
 * Markdown cut where one block ends and the next begins: joined by line breaks, they are the text again. Laid out one by
 * one they look as together, so of a text that grows only the last one changes. Each list stays whole.
 */
export function markdownBlocks(text: string): string[] {
  const blocks: string[] = [];
  let block: string[] = [];
  /** The first line that says something. */
  let start = "";
  let open: string | undefined;
  let isAfterBlank = false;
  for (const line of text.split("\n")) {
    const isBlank = line.trim() === "";
    // What is indented belongs to the list above it.
    const goesOn = listItem.test(start) && (/^\s/.test(line) || listItem.test(line));
    if (isAfterBlank && !isBlank && !open && !goesOn) {
      blocks.push(block.join("\n"));
      block = [];
      start = "";
    }
    block.push(line);
    start ||= line.trim();
    isAfterBlank = isBlank && start !== "";
    const mark = fence.exec(line)?.[1];
    // A formula may end on the line on which it began.
    if (!open) open = mark === "$$" && /\S\$\$\s*$/.test(line) ? undefined : mark;
    else if (open === "$$" ? line.trimEnd().endsWith("$$") : line.trim().startsWith(open)) open = undefined;
  }
  return [...blocks, block.join("\n")];
}
