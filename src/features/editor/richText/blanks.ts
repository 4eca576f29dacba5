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
const breakType = fieldSchema.nodes.break;

/** Returns the blanks of a text in order. Of nested ones, the inner one counts. */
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

/** Returns the text with "…" for each blank. */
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
  /** The numbers of cards that have schedules. */
  readonly numbers: readonly number[];
}

const storedBlanks = new PluginKey<StoredBlanks>("storedBlanks");

/** Tells an editor which blanks a field was stored with, and which numbers have cards. */
export function rememberBlanks(text: string, numbers: readonly number[]): Plugin {
  const stored = { blanks: knownBlanks(readField(text, { hasBlanks: true })), numbers };
  return new Plugin({ key: storedBlanks, state: { init: () => stored, apply: () => stored } });
}

/**
 * Turns a stretch of text into one blank, or back into text. A new blank includes all blanks that it touches,
 * and keeps the number of the first one, whose card has a schedule. Nothing outside of the stretch changes.
 */
export function changeBlank(state: EditorState, stretch: Stretch, isBlank: boolean): Transaction {
  const { tr, doc } = state;
  const blanks = findBlanks(doc);
  if (isBlank) {
    const touchedBlanks = blanks.filter(({ from, to }) => from < stretch.to && to > stretch.from);
    const from = Math.min(stretch.from, ...touchedBlanks.map((blank) => blank.from));
    const to = Math.max(stretch.to, ...touchedBlanks.map((blank) => blank.to));
    const first = touchedBlanks[0]?.mark.attrs;
    const mark = first
      ? blankType.create({ open: first.open, close: first.close })
      : newBlank(state, { from, to });
    return tr.removeMark(from, to, blankType).addMark(from, to, mark);
  }
  const text = withSpacesAround(doc, stretch);
  tr.removeMark(text.from, text.to, blankType);
  // If a blank is cut in two, the first part keeps the number and the second one gets a new one.
  const cutBlank = blanks.find(({ from, to }) => from < text.from && to > text.to);
  if (!cutBlank) return tr;
  const rest = { from: text.to, to: cutBlank.to };
  return tr.removeMark(rest.from, rest.to, cutBlank.mark).addMark(rest.from, rest.to, newBlank(state, rest));
}

/** Without them, removing a blank word by word would leave its spaces behind: a blank that asks for nothing. */
function withSpacesAround(doc: Node, { from, to }: Stretch): Stretch {
  const isSpace = (place: number) =>
    /\s/.test(doc.textBetween(place, place + 1, "", (leaf) => (leaf.type === breakType ? "\n" : "")));
  let [start, end] = [from, to];
  while (isSpace(start - 1)) start -= 1;
  while (isSpace(end)) end += 1;
  return { from: start, to: end };
}

/**
 * If the same words were a blank before, they get their old card back. Otherwise, the number is new, because
 * an existing card would bring its schedule along.
 */
function newBlank(state: EditorState, { from, to }: Stretch): Mark {
  const { blanks = [], numbers = [] } = storedBlanks.getState(state) ?? {};
  const currentBlanks = knownBlanks(state.doc);
  const words = state.doc.textBetween(from, to, "\n");
  const usedNumbers = new Set(currentBlanks.flatMap(({ mark }) => numbersOf(mark)));
  const isLost = (blank: KnownBlank) => !currentBlanks.some((each) => isSameBlank(each, blank));
  const removedBlank = blanks.find((blank) => blank.words === words && isLost(blank));
  // A number is also free if its card has several blanks and another one is unchanged.
  const isFree = (number: number) =>
    !usedNumbers.has(number) ||
    blanks.some((blank) => !isLost(blank) && numbersOf(blank.mark).includes(number));
  if (removedBlank && numbersOf(removedBlank.mark).every(isFree)) {
    const { open, close } = removedBlank.mark.attrs;
    return blankType.create({ open, close });
  }
  for (const number of numbers) usedNumbers.add(number);
  let number = 1;
  while (usedNumbers.has(number)) number += 1;
  return blankType.create({ open: `{{c${number}::`, close: "}}" });
}

export interface FieldWord extends WordToken {
  /** Position in the document. */
  readonly from: number;
  readonly to: number;
  /** The index of the blank that contains the word. */
  readonly blank?: number;
}

/** Returns the words of a text, to pick blanks from. A word that is partly a blank counts as one. */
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

/** Turns the selection or the word at the cursor into a blank, or back into text if it is one already. */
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
