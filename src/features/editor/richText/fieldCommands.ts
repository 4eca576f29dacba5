import type { Node, ResolvedPos } from "prosemirror-model";
import { type Command, Selection, TextSelection } from "prosemirror-state";
import { fieldSchema } from "./fieldSchema";
import { marksBeside } from "./typeBesideBlanks";

const { line, block } = fieldSchema.nodes;

const tagOf = (node: Node) => /^\s*<([a-z]\w*)/i.exec(node.attrs.open ?? "")?.[1]?.toLowerCase();

/** Returns the depth of the innermost block with one of these tags, or 0. */
function depthOf(place: ResolvedPos, tags: readonly string[]): number {
  let depth = place.depth;
  while (depth > 0 && !(place.node(depth).type === block && tags.includes(tagOf(place.node(depth)) ?? "")))
    depth -= 1;
  return depth;
}

/** The Enter key. Breaks the line, or starts the next item of a list. An empty last item ends the list. */
export const breakLine: Command = (state, dispatch) => {
  const { $from, empty } = state.selection;
  const depth = depthOf($from, ["li"]);
  if (depth === 0) {
    const marks = marksBeside($from, state.storedMarks ?? undefined);
    dispatch?.(
      state.tr
        .replaceSelectionWith(fieldSchema.nodes.break.create(null, null, marks), false)
        .scrollIntoView(),
    );
    return true;
  }
  const list = $from.node(depth - 1);
  const isEnd =
    empty && $from.node(depth).textContent === "" && $from.indexAfter(depth - 1) === list.childCount;
  if (!isEnd) {
    const tr = state.tr.deleteSelection();
    dispatch?.(tr.split(tr.selection.from, $from.depth - depth + 1).scrollIntoView());
    return true;
  }
  const tr = state.tr;
  const isWhole = list.childCount === 1;
  const [from, to] = isWhole
    ? [$from.before(depth - 1), $from.after(depth - 1)]
    : [$from.before(depth), $from.after(depth)];
  tr.delete(from, to);
  const place = isWhole ? from : tr.mapping.map($from.after(depth - 1));
  tr.insert(place, line.create());
  dispatch?.(tr.setSelection(TextSelection.create(tr.doc, place + 1)).scrollIntoView());
  return true;
};

/** The Backspace key at the start of a line: joins it with the previous one, except in another table cell. */
export const joinLines: Command = (state, dispatch) => {
  const { $from, empty } = state.selection;
  if (!empty || $from.parentOffset > 0 || $from.parent.type !== line) return false;
  const before = Selection.findFrom(state.doc.resolve($from.before()), -1, true);
  const cells = ["td", "th"];
  if (!before) return false;
  const cell = (place: ResolvedPos) => {
    const depth = depthOf(place, cells);
    return depth > 0 ? place.node(depth) : undefined;
  };
  if (cell(before.$to) === cell($from)) dispatch?.(state.tr.delete(before.to, $from.pos).scrollIntoView());
  return true;
};
