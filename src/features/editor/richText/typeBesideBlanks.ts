import type { Node } from "prosemirror-model";
import { Plugin, PluginKey, type Transaction } from "prosemirror-state";
import { fieldSchema } from "./fieldSchema";

const { blank } = fieldSchema.marks;

/** The end of a blank was taken back and is being written anew; by which composition, where the keyboard composes words. */
interface Mending {
  readonly composition?: number;
}

const mending = new PluginKey<Mending | undefined>("mendingBlank");

const compositionOf = (tr: Transaction): number | undefined => tr.getMeta("composition");

const isStill = (mended: Mending | undefined, tr: Transaction) =>
  mended !== undefined && (mended.composition === undefined || mended.composition === compositionOf(tr));

/**
 * What is typed beside a blank is the rest of the sentence, not more of the answer. Other formatting goes on at its end,
 * and so does a blank whose last letters are being corrected.
 */
export const typeBesideBlanks: Plugin = new Plugin<Mending | undefined>({
  key: mending,
  state: {
    init: () => undefined,
    apply(tr, mended, { selection }) {
      if (!tr.docChanged) return tr.selectionSet ? undefined : mended;
      const isShorter = tr.doc.content.size < tr.before.content.size;
      const wasInBlank = blank.isInSet(selection.$to.nodeBefore?.marks ?? []) !== undefined;
      return (isShorter && wasInBlank) || isStill(mended, tr)
        ? { composition: compositionOf(tr) }
        : undefined;
    },
  },
  props: {
    handleTextInput(view, from, to, text, typed) {
      const { doc, storedMarks } = view.state;
      const place = doc.resolve(from);
      const mark = from === to && blank.isInSet(storedMarks ?? place.marks());
      if (!mark) return false;
      const isInside = (node: Node | null) => node !== null && mark.isInSet(node.marks);
      if (isInside(place.nodeBefore) && isInside(place.nodeAfter)) return false;
      const tr = typed();
      if (/^[\p{L}\p{N}]/u.test(text) && isStill(mending.getState(view.state), tr)) return false;
      view.dispatch(tr.removeMark(from, from + text.length, blank));
      return true;
    },
  },
});
