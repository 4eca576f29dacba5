const fence = /^ {0,3}(`{3,}|~{3,}|\$\$)/;
const listItem = /^ {0,3}(?:[-*+]|\d{1,9}[.)])(?:\s|$)/;

/**
 * Splits Markdown into blocks that can be rendered separately. While a text is streamed, only the last block
 * changes. Lists stay whole. Joined by line breaks, the blocks are the original text.
 */
export function markdownBlocks(text: string): string[] {
  const blocks: string[] = [];
  let block: string[] = [];
  /** The first line of the block that is not empty. */
  let start = "";
  let open: string | undefined;
  let isAfterBlank = false;
  for (const line of text.split("\n")) {
    const isBlank = line.trim() === "";
    // Indented lines belong to the list above them.
    const isContinued = listItem.test(start) && (/^\s/.test(line) || listItem.test(line));
    if (isAfterBlank && !isBlank && !open && !isContinued) {
      blocks.push(block.join("\n"));
      block = [];
      start = "";
    }
    block.push(line);
    start ||= line.trim();
    isAfterBlank = isBlank && start !== "";
    const mark = fence.exec(line)?.[1];
    // A formula may end on its first line.
    if (!open) open = mark === "$$" && /\S\$\$\s*$/.test(line) ? undefined : mark;
    else if (open === "$$" ? line.trimEnd().endsWith("$$") : line.trim().startsWith(open)) open = undefined;
  }
  return [...blocks, block.join("\n")];
}
