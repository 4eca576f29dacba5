import type { Mark, ResolvedPos } from "prosemirror-model";
import { Plugin, PluginKey, type Transaction } from "prosemirror-state";
import { fieldSchema } from "./fieldSchema";

const { blank, styled } = fieldSchema.marks;

/**
 * Whether a mark ends with its text: a blank, a reading above a word, or a small number. The editor has no button
 * to leave the last two, so everything behind them would be small.
 */
const endsWithItsText = ({ type, attrs }: Mark) =>
  type === blank || (type === styled && /^\s*<(?:ruby|r[bpt]|su[bp])\b/i.test(attrs.open));

/**
 * Set while the learner corrects the end of such a mark: the last letters were deleted and are being typed again.
 * `composition` is the id of the keyboard's composition, if there is one.
 */
interface Correction {
  readonly composition?: number;
}

const correctionKey = new PluginKey<Correction | undefined>("blankCorrection");

const compositionOf = (tr: Transaction): number | undefined => tr.getMeta("composition");

const isSameCorrection = (correction: Correction | undefined, tr: Transaction) =>
  correction !== undefined &&
  (correction.composition === undefined || correction.composition === compositionOf(tr));

/** Returns the marks for text typed at this position, without blanks and readings that only start or end there. */
export function marksBeside(place: ResolvedPos, marks = place.marks()): readonly Mark[] {
  const { nodeBefore: before, nodeAfter: after } = place;
  const isInside = (mark: Mark) => before && after && mark.isInSet(before.marks) && mark.isInSet(after.marks);
  return marks.filter((mark) => !endsWithItsText(mark) || isInside(mark));
}

/**
 * Text that is typed next to a blank or a reading does not become part of it, unless the learner is correcting
 * its last letters. Other marks continue at their end.
 */
export const typeBesideBlanks: Plugin = new Plugin<Correction | undefined>({
  key: correctionKey,
  state: {
    init: () => undefined,
    apply(tr, correction, { selection }) {
      if (!tr.docChanged) return tr.selectionSet ? undefined : correction;
      const isShorter = tr.doc.content.size < tr.before.content.size;
      const wasAtEnd = selection.$to.nodeBefore?.marks.some(endsWithItsText);
      return (isShorter && wasAtEnd) || isSameCorrection(correction, tr)
        ? { composition: compositionOf(tr) }
        : undefined;
    },
  },
  props: {
    handleDOMEvents: {
      // An input method writes into the page itself, where the cursor may still be inside the blank, or already
      // outside of the bold text that a line break belongs to. With stored marks, ProseMirror moves it.
      compositionstart(view) {
        const { selection, storedMarks, tr } = view.state;
        const { $from, empty } = selection;
        const isCorrection = isSameCorrection(correctionKey.getState(view.state), tr);
        const marks = storedMarks ?? $from.marks();
        const marksHere = isCorrection ? marks : marksBeside($from, marks);
        const isBehindBreak = $from.nodeBefore?.type === fieldSchema.nodes.break;
        if (empty && (marksHere.length < marks.length || (isBehindBreak && marks.length > 0)))
          view.dispatch(tr.setStoredMarks(marksHere));
      },
    },
    handleTextInput(view, from, to, text, createTransaction) {
      const { doc, storedMarks } = view.state;
      const place = doc.resolve(from);
      const marks = storedMarks ?? place.marks();
      const endingMarks = marks.filter((mark) => !marksBeside(place, marks).includes(mark));
      if (from !== to || endingMarks.length === 0) return false;
      const tr = createTransaction();
      if (/^[\p{L}\p{N}]/u.test(text) && isSameCorrection(correctionKey.getState(view.state), tr))
        return false;
      for (const mark of endingMarks) tr.removeMark(from, from + text.length, mark);
      view.dispatch(tr);
      return true;
    },
  },
});
