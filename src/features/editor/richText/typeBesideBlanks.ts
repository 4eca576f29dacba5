import type { Mark, ResolvedPos } from "prosemirror-model";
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

/** How text looks that is written at a place, without the blank that only ends or begins there. */
export function marksBeside(place: ResolvedPos, marks = place.marks()): readonly Mark[] {
  const { nodeBefore: before, nodeAfter: after } = place;
  const isInside = (mark: Mark) => before && after && mark.isInSet(before.marks) && mark.isInSet(after.marks);
  return marks.filter((mark) => mark.type !== blank || isInside(mark));
}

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
      const marks = storedMarks ?? place.marks();
      const left = marks.filter((mark) => !marksBeside(place, marks).includes(mark));
      if (from !== to || left.length === 0) return false;
      const tr = typed();
      if (/^[\p{L}\p{N}]/u.test(text) && isStill(mending.getState(view.state), tr)) return false;
      for (const mark of left) tr.removeMark(from, from + text.length, mark);
      view.dispatch(tr);
      return true;
    },
  },
});
