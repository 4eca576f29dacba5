import type { Mark, Node } from "prosemirror-model";
import { formulaStart } from "../../render/readFormula";
import type { WrapAttrs } from "./fieldSchema";

/** Returns the text of a field to store. Unedited parts are the same as when they were read. */
export function writeField(doc: Node): string {
  let text = "";
  let previous: Node | undefined;
  doc.forEach((child) => {
    if (child.type.name === "block") text += child.attrs.open + writeField(child) + child.attrs.close;
    // Only edits create two adjacent lines. Stored lines are separated by a break or a block.
    else text += (previous?.type.name === "line" ? "<br>" : "") + writeLine(child);
    previous = child;
  });
  return text;
}

/** A mark that is open at the current position. */
interface OpenWrap {
  readonly mark: Mark;
  /** The index of the last node in the line that has the mark. */
  readonly end: number;
}

const attrsOf = ({ mark }: OpenWrap) => mark.attrs as WrapAttrs;
const isStored = (wrap: OpenWrap) => attrsOf(wrap).from !== null;

/**
 * Stored markup may overlap. New markup must nest: marks that overlap its start or end are closed and opened
 * again, because a card that hides a blank also hides the tags in it.
 */
function writeLine(line: Node): string {
  const pieces = line.children;
  let text = "";
  let open: OpenWrap[] = [];
  const close = (wraps: readonly OpenWrap[]) => {
    const order = new Map(open.map((wrap, index) => [wrap, index]));
    const inOrder = wraps.toSorted((one, other) =>
      isStored(one) && isStored(other)
        ? attrsOf(one).to! - attrsOf(other).to!
        : order.get(other)! - order.get(one)!,
    );
    for (const wrap of inOrder) text += attrsOf(wrap).close;
    open = open.filter((wrap) => !wraps.includes(wrap));
  };
  const begin = (wrap: OpenWrap) => {
    const crossed = open.findIndex((other) => other.end < wrap.end && !(isStored(other) && isStored(wrap)));
    const moved = crossed < 0 ? [] : open.slice(crossed);
    close(moved);
    for (const each of [wrap, ...moved]) {
      text += attrsOf(each).open;
      open.push(each);
    }
  };

  for (const [index, piece] of pieces.entries()) {
    close(open.filter((wrap) => wrap.end < index));
    piece.marks
      .filter((mark) => mark.type.name !== "written" && !open.some((wrap) => wrap.mark.eq(mark)))
      .map((mark) => ({ mark, end: endOf(mark, pieces, index) }))
      .sort((one, other) =>
        isStored(one) && isStored(other) ? attrsOf(one).from! - attrsOf(other).from! : other.end - one.end,
      )
      .forEach(begin);
    text += sourceOf(piece);
  }
  close(open);
  return text;
}

function endOf(mark: Mark, pieces: readonly Node[], start: number): number {
  let end = start;
  while (pieces[end + 1] && mark.isInSet(pieces[end + 1]!.marks)) end += 1;
  return end;
}

/** Caches the source of each node. An edit reuses the other nodes, so typing is fast in long texts, too. */
const sources = new WeakMap<Node, string>();

function sourceOf(piece: Node): string {
  const known = sources.get(piece);
  if (known !== undefined) return known;
  const source = findSource(piece);
  sources.set(piece, source);
  return source;
}

function findSource(piece: Node): string {
  if (!piece.isText) return isInBlank(piece.marks) ? spaceBraces(piece.attrs.source) : piece.attrs.source;
  const text = piece.text ?? "";
  const written = piece.marks.find((mark) => mark.type.name === "written")?.attrs;
  const count = written ? text.length / written.text.length : 0;
  if (written && text === written.text.repeat(count)) return written.source.repeat(count);
  return isInBlank(piece.marks) ? encodeInBlank(encodeText(text)) : encodeText(text);
}

export const isInBlank = (marks: readonly Mark[]) => marks.some(({ type }) => type.name === "blank");

/** Separates the braces at the end of `\frac{a}{b_{1}}`, which would end the blank. LaTeX ignores the space. */
const spaceBraces = (source: string) =>
  isFormula.test(source) && !source.includes("{{c") ? source.replace(/\}(?=\})/g, "} ") : source;
const isFormula = new RegExp(`^(?:${formulaStart})`, "i");

/** Escapes "::", which would start a hint, as in `std::vector`, and braces that would end the blank. */
export function encodeInBlank(text: string): string {
  let open = 0;
  return text.replace(/::|[{}]/g, (sign, index: number) => {
    if (sign === "::") return ":&#58;";
    open += sign === "{" ? 1 : -1;
    if (open >= 0 && text.slice(index - 1, index + 1) !== "}}") return sign;
    open = Math.max(open, 0);
    return "&#125;";
  });
}

/** Converts text to HTML with as few entities as possible: "&" is only escaped where it would start one. */
export function encodeText(text: string): string {
  return text
    .replace(/&(?=[#\w])/g, "&amp;")
    .replaceAll("<", "&lt;")
    .replaceAll("\u00a0", "&nbsp;")
    .replace(/ (?= )/g, "&nbsp;");
}
