import {
  type Attrs,
  type DOMOutputSpec,
  type Mark,
  type MarkSpec,
  Schema,
  type TagParseRule,
} from "prosemirror-model";
import { lookOf } from "./lookOf";

/**
 * The ProseMirror schema of a field. All nodes and marks keep their original markup, so that unedited parts
 * are written back unchanged, however odd they are. A field is a list of lines. Lists, tables and other block
 * elements are blocks with lines of their own.
 */

/** The markup around a stretch of text. */
export interface WrapAttrs extends Attrs {
  readonly open: string;
  readonly close: string;
  /** The positions of both tags in the stored text. `null` if the learner has added the markup. */
  readonly from: number | null;
  readonly to: number | null;
}

/**
 * The attributes of the marks on the screen. ProseMirror reads their elements again while a keyboard composes a word.
 * Without the positions of stored tags, it would take the whole bold text for new, and miss the Enter key in it.
 */
const shownAttrs = new WeakMap<HTMLElement, Attrs>();

function draw({ attrs }: Mark, tag: string, attributes: Record<string, string | null> = {}): DOMOutputSpec {
  const dom = document.createElement(tag);
  for (const [name, value] of Object.entries(attributes)) if (value !== null) dom.setAttribute(name, value);
  shownAttrs.set(dom, attrs);
  return { dom, contentDOM: dom };
}

function wrap(tag: string, markup: [open: string, close: string]): MarkSpec {
  const [open, close] = markup;
  return {
    attrs: {
      open: { default: open },
      close: { default: close },
      from: { default: null },
      to: { default: null },
    },
    toDOM: (mark) => draw(mark, tag),
    parseDOM: [{ tag, getAttrs: (dom) => shownAttrs.get(dom) ?? null }],
  };
}

/** Restores the markup of text that is copied within the editor. */
const copied = (name: string): TagParseRule[] => [
  {
    tag: `[data-${name}]`,
    getAttrs: (dom) =>
      shownAttrs.get(dom) ?? { open: dom.dataset.open ?? "", close: dom.dataset.close ?? "" },
  },
];

const source = (mark: Mark) => ({ "data-open": mark.attrs.open, "data-close": mark.attrs.close });

export const fieldSchema = new Schema({
  nodes: {
    doc: { content: "(line | block)+" },
    line: { content: "inline*", toDOM: () => ["div", 0], parseDOM: [{ tag: "div" }, { tag: "p" }] },
    block: {
      content: "(line | block)+",
      attrs: { open: { default: "<div>" }, close: { default: "</div>" } },
      toDOM: ({ attrs }): DOMOutputSpec => {
        const { tag, style } = lookOf(attrs.open);
        return [tag, { "data-block": "", "data-open": attrs.open, "data-close": attrs.close, style }, 0];
      },
      parseDOM: copied("block"),
    },
    text: { group: "inline" },
    break: {
      group: "inline",
      inline: true,
      selectable: false,
      linebreakReplacement: true,
      attrs: { source: { default: "<br>" } },
      toDOM: () => ["br"],
      parseDOM: [
        // Chrome's placeholder before a picture, after Enter or after the text in front of it was deleted.
        {
          tag: "br",
          ignore: true,
          getAttrs: ({ previousSibling: before, nextSibling: after }) =>
            before?.nodeName !== "#text" &&
            (after as HTMLElement | null)?.contentEditable === "false" &&
            null,
        },
        { tag: "br" },
      ],
    },
    /** A picture, a sound, a formula, or markup that the editor cannot edit. */
    piece: {
      group: "inline",
      inline: true,
      atom: true,
      attrs: { source: {} },
      toDOM: ({ attrs }) => ["span", { "data-source": attrs.source }],
      parseDOM: [{ tag: "span[data-source]", getAttrs: ({ dataset }) => ({ source: dataset.source ?? "" }) }],
    },
  },
  // The order defines how marks are nested on the screen.
  marks: {
    blank: {
      ...wrap("span", ["{{c1::", "}}"]),
      excludes: "",
      toDOM: (mark) => draw(mark, "span", { class: "field-blank", "data-blank": "", ...source(mark) }),
      parseDOM: copied("blank"),
    },
    styled: {
      ...wrap("span", ["<span>", "</span>"]),
      excludes: "",
      toDOM: (mark) => {
        const { tag, style } = lookOf(mark.attrs.open);
        return draw(mark, tag, { "data-styled": "", ...source(mark), style });
      },
      parseDOM: copied("styled"),
    },
    bold: wrap("b", ["<b>", "</b>"]),
    italic: wrap("i", ["<i>", "</i>"]),
    underline: wrap("u", ["<u>", "</u>"]),
    /** Text that the editor would write differently, such as `&eacute;` or a line break for a space. */
    written: {
      attrs: { source: {}, text: {} },
      inclusive: false,
      excludes: "",
      toDOM: () => ["span", 0],
    },
  },
});

export type WrapName = "blank" | "styled" | "bold" | "italic" | "underline";
