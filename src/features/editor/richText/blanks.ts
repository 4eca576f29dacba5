import type { Mark, Node } from "prosemirror-model";
import { type EditorState, Plugin, PluginKey, type Transaction } from "prosemirror-state";
import { parseIntSet } from "../../../core/text/cloze";
import { splitTextTokens, type WordToken } from "../../../core/text/wordTokens";
import { fieldSchema } from "./fieldSchema";
import { readField } from "./readField";

interface Stretch {
  readonly from: number;
  readonly to: number;
}

interface Blank extends Stretch {
  readonly mark: Mark;
}

const blankType = fieldSchema.marks.blank;

/** The blanks of a text, in order; where one stands in another, the inner one counts. */
function findBlanks(doc: Node): Blank[] {
  const blanks: Blank[] = [];
  doc.descendants((node, from) => {
    const mark = node.isInline && node.marks.findLast((each) => each.type === blankType);
    if (!mark) return;
    const last = blanks.at(-1);
    const to = from + node.nodeSize;
    if (last?.mark.eq(mark) && last.to === from) blanks[blanks.length - 1] = { ...last, to };
    else blanks.push({ from, to, mark });
  });
  return blanks;
}

/** The text as its card asks it. */
export function withoutAnswers({ doc, tr }: EditorState): Node {
  for (const { from, to } of findBlanks(doc).toReversed()) tr.insertText("…", from, to);
  return tr.doc;
}

const numbersOf = (mark: Mark) => parseIntSet(/^\{\{c([\d,]+)::/.exec(mark.attrs.open)?.[1]);

interface KnownBlank {
  readonly words: string;
  readonly mark: Mark;
}

const knownBlanks = (doc: Node): KnownBlank[] =>
  findBlanks(doc).map(({ from, to, mark }) => ({ words: doc.textBetween(from, to, "\n"), mark }));

const isSameBlank = (one: KnownBlank, other: KnownBlank) =>
  one.words === other.words && one.mark.attrs.open === other.mark.attrs.open;

interface StoredBlanks {
  readonly blanks: readonly KnownBlank[];
  /** Of the cards, each with the schedule of its own question. */
  readonly numbers: readonly number[];
}

const storedBlanks = new PluginKey<StoredBlanks>("storedBlanks");

/** Lets an editor know what a field was stored with, and which numbers have cards. */
export function rememberBlanks(text: string, numbers: readonly number[]): Plugin {
  const kept = { blanks: knownBlanks(readField(text, { hasBlanks: true })), numbers };
  return new Plugin({ key: storedBlanks, state: { init: () => kept, apply: () => kept } });
}

/**
 * Makes one blank of a stretch of text, or gives the text back. Blanks that the stretch touches become part of it, and
 * the first of them lends its number, to which a card with its schedule belongs. What lies outside stays as it is.
 */
export function changeBlank(state: EditorState, stretch: Stretch, isBlank: boolean): Transaction {
  const { tr, doc } = state;
  const blanks = findBlanks(doc);
  if (isBlank) {
    const touched = blanks.filter(({ from, to }) => from < stretch.to && to > stretch.from);
    const from = Math.min(stretch.from, ...touched.map((blank) => blank.from));
    const to = Math.max(stretch.to, ...touched.map((blank) => blank.to));
    const first = touched[0]?.mark.attrs;
    const mark = first
      ? blankType.create({ open: first.open, close: first.close })
      : newBlank(state, { from, to });
    return tr.removeMark(from, to, blankType).addMark(from, to, mark);
  }
  tr.removeMark(stretch.from, stretch.to, blankType);
  // Cut in two, the first part keeps the number, and the other one gets its own.
  const cut = blanks.find(({ from, to }) => from < stretch.from && to > stretch.to);
  if (!cut) return tr;
  const rest = { from: stretch.to, to: cut.to };
  return tr.removeMark(rest.from, rest.to, cut.mark).addMark(rest.from, rest.to, newBlank(state, rest));
}

/** Words that were a blank get their old card back. All others get a number that no card has, so none takes a schedule. */
function newBlank(state: EditorState, { from, to }: Stretch): Mark {
  const { blanks = [], numbers = [] } = storedBlanks.getState(state) ?? {};
  const present = knownBlanks(state.doc);
  const words = state.doc.textBetween(from, to, "\n");
  const taken = new Set(present.flatMap(({ mark }) => numbersOf(mark)));
  const isLost = (blank: KnownBlank) => !present.some((each) => isSameBlank(each, blank));
  const before = blanks.find((blank) => blank.words === words && isLost(blank));
  // Where two blanks are asked by one card, the other one still is as it was.
  const isFree = (number: number) =>
    !taken.has(number) || blanks.some((blank) => !isLost(blank) && numbersOf(blank.mark).includes(number));
  if (before && numbersOf(before.mark).every(isFree)) {
    const { open, close } = before.mark.attrs;
    return blankType.create({ open, close });
  }
  for (const number of numbers) taken.add(number);
  let number = 1;
  while (taken.has(number)) number += 1;
  return blankType.create({ open: `{{c${number}::`, close: "}}" });
}

export interface FieldWord extends WordToken {
  /** The place in the document. */
  readonly from: number;
  readonly to: number;
  /** Which blank it is in. */
  readonly blank?: number;
}

/** The words of a text, to pick blanks from. One that is a blank only in part counts as one. */
export function findWords(doc: Node): FieldWord[] {
  const blanks = findBlanks(doc);
  const words: FieldWord[] = [];
  doc.descendants((node, position) => {
    if (!node.isTextblock) return;
    const text = node.textBetween(0, node.content.size, "", "\n");
    for (const token of splitTextTokens(text)) {
      const from = position + 1 + token.start;
      const to = position + 1 + token.end;
      const index = blanks.findIndex((blank) => blank.from < to && blank.to > from);
      words.push({ ...token, start: from, end: to, from, to, blank: index < 0 ? undefined : index });
    }
  });
  return words;
}

/** Blanks what is selected, or the word at the cursor; where all of it is one already, gives the text back. */
export function toggleBlank(state: EditorState): Transaction | undefined {
  const { doc, selection } = state;
  const stretch = selection.empty ? wordAt(doc, selection.from) : selection;
  if (!stretch || stretch.from === stretch.to) return undefined;
  let isBlank = true;
  doc.nodesBetween(stretch.from, stretch.to, (node) => {
    if (node.isInline && !blankType.isInSet(node.marks)) isBlank = false;
  });
  return changeBlank(state, stretch, !isBlank);
}

function wordAt(doc: Node, place: number): Stretch | undefined {
  const blank = findBlanks(doc).find(({ from, to }) => from <= place && to >= place);
  if (blank) return blank;
  return findWords(doc).find(({ from, to, text }) => from <= place && to >= place && text.trim() !== "");
}
