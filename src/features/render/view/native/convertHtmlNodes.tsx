import { type CSSProperties, createElement, isValidElement, type ReactNode } from "react";
import {
  attributeOf,
  childrenOf,
  type HtmlElement,
  type HtmlNode,
  hasClass,
  innerHtml,
  isElement,
  outerHtml,
  parseHtml,
  textOf,
} from "../../../../core/text/html";
import { stripHtmlToSummary } from "../../../../core/text/stripHtmlToSummary";
import { webLink } from "../../../../core/text/webLink";
import { AnkiTokenStreamParser } from "../../AnkiTokenStreamParser";
import type { FlowToken } from "../../contentTokens";
import { joinFlow, slotTagName } from "../../joinFlow";
import { limitUses } from "../../limitUses";
import { sourceOf, webFilmOf } from "../media/webFilmOf";
import { applyInlineStyles, groundStyle, largestSize, parseFontSize } from "./applyInlineStyles";
import { BlankPlaceholderChip } from "./BlankPlaceholderChip";
import { type CardStyles, noStyles, styleOfElement } from "./CardStyles";
import { ClozeRevealChip } from "./ClozeRevealChip";
import { HintToggle } from "./HintToggle";
import { InlineTypeAnswerField } from "./InlineTypeAnswerField";
import { isAloneInLine } from "./isAloneInLine";
import { SlotView } from "./SlotView";
import { TypeAnswerComparisonPanel } from "./TypeAnswerComparisonPanel";

/*
 * The tags that card content may use, and what each becomes. All others are left out and their children shown; scripts
 * and their like go with everything in them. Paragraphs become `div`, since cards put blocks inside them.
 */
const tags = new Map([
  ..."b strong i em u s del ins mark small big sub sup code kbd samp var cite q abbr bdi bdo wbr br hr span ruby rb rt rtc rp"
    .split(" ")
    .map((tag): [string, string] => [tag, tag]),
  ..."ul ol li dl dt dd table caption colgroup col thead tbody tfoot tr td th h1 h2 h3 h4 h5 h6 blockquote pre details summary"
    .split(" ")
    .map((tag): [string, string] => [tag, tag]),
  ..."div p center section article header footer main aside nav figure figcaption address form fieldset legend"
    .split(" ")
    .map((tag): [string, string] => [tag, "div"]),
  ["strike", "s"],
  ["tt", "code"],
  ["textarea", "pre"],
]);

const droppedTags = new Set(
  "script style template noscript iframe frame object embed applet title link meta base select".split(" "),
);

/** White space between the parts of a table is no text, and React refuses it there. */
const tableParts = new Set("table colgroup thead tbody tfoot tr".split(" "));

/** Attributes that pass through, under React's names. */
const attributeNames = new Map(
  Object.entries({
    dir: "dir",
    lang: "lang",
    colspan: "colSpan",
    rowspan: "rowSpan",
    start: "start",
    value: "value",
    reversed: "reversed",
    open: "open",
  }),
);

/** Marks that the templates of this app, and the type-in comparison, set in the text. */
const classLooks = new Map(
  Object.entries({
    cloze: "card-cloze",
    "cloze-highlight": "card-cloze",
    typeGood: "card-type-good",
    typeBad: "card-type-bad",
    typeMissed: "card-type-missed",
    "pill-tag": "card-pill",
    "category-badge": "card-badge",
    "soft-divider": "card-divider",
  }),
);

/** What stands in the text, and how the card's style sheets want it. */
interface ContentContext {
  slots: readonly FlowToken[];
  styles: CardStyles;
}

/** Deeper than any author goes; what lies below is left out, since browsers break on it. */
const deepestNesting = 200;

/** A piece of card HTML with its sounds, pictures and formulas. What an element hides looks as if it stood within it. */
export function convertHtml(html: string, styles = noStyles, within?: HtmlElement): ReactNode[] {
  return joinFlow(AnkiTokenStreamParser.parse(html)).flatMap((piece) => {
    if (piece.kind !== "flow") return [];
    const nodes = parseHtml(piece.html);
    if (within) for (const node of nodes) node.parentNode = within;
    return convertHtmlNodes(nodes, { slots: piece.slots, styles });
  });
}

/**
 * Card content as React elements from an allow-list. The content comes from strangers: it never reaches `innerHTML`,
 * brings no classes or ids of the app's, and loads nothing.
 */
export function convertHtmlNodes(
  nodes: readonly HtmlNode[],
  context: ContentContext,
  depth = 0,
): ReactNode[] {
  if (depth > deepestNesting) return [];
  return nodes.map((node, index) => {
    if (!isElement(node)) return "value" in node ? withAnswerFields(node.value, index) : null;
    // A hint's text is shown by the link before it.
    if (isHintBody(node) && nodes.slice(0, index).some(isHintLink)) return null;
    const convertInside = (inside: readonly HtmlNode[]) => convertHtmlNodes(inside, context, depth + 1);
    return convertElement({ ...context, element: node, key: index, siblings: nodes, convertInside });
  });
}

const isHintLink = (node: HtmlNode) => isElement(node) && node.tagName === "a" && hasClass(node, "hint");
const isHintBody = (node: HtmlNode) => isElement(node) && node.tagName === "div" && hasClass(node, "hint");

/** It does nothing here, and what it says is no part of the card. */
const isScriptButton = (element: HtmlElement) =>
  element.tagName === "button" && element.attrs.some(({ name }) => name === "id" || name === "onclick");

const answerMarker = /\[\[type:([^[\]]+)\]\]/g;

function withAnswerFields(text: string, key: number): ReactNode {
  if (!text.includes("[[type:")) return text;
  return text
    .split(answerMarker)
    .map((piece, index) =>
      index % 2 ? <InlineTypeAnswerField key={`${key}-${index}`} fieldName={piece} /> : piece,
    );
}

interface ElementPlace extends ContentContext {
  element: HtmlElement;
  siblings: readonly HtmlNode[];
  /** Its place among them. */
  key: number;
  convertInside: (nodes: readonly HtmlNode[]) => ReactNode[];
}

function convertElement({ element, siblings, key, slots, styles, convertInside }: ElementPlace): ReactNode {
  const tag = element.tagName;
  const film = ["iframe", "embed", "object", "video"].includes(tag) && webFilmOf(element);
  if (film) {
    return (
      <a key={key} href={film.href} target="_blank" rel="noopener noreferrer" className="card-picture-note">
        ▶ {film.hostname}
      </a>
    );
  }
  if (droppedTags.has(tag) || isScriptButton(element)) return null;
  if (tag === slotTagName) {
    const token = slots[Number(attributeOf(element, "data-index"))];
    const size = token?.kind === "image" ? pictureSize(token.source, element, styles) : undefined;
    return token && <SlotView key={key} token={token} isAlone={isAloneInLine(element)} size={size} />;
  }
  if (tag === "svg") {
    return <SlotView key={key} token={{ kind: "image", source: "", src: svgAddress(element) }} />;
  }
  if (tag === "img") {
    const token = {
      kind: "image",
      source: outerHtml([element]),
      src: attributeOf(element, "src") ?? "",
    } as const;
    return <SlotView key={key} token={token} size={sizeOf(element, styles)} />;
  }
  if (tag === "audio" || tag === "video") {
    const fileName = sourceOf(element);
    return (
      fileName && (
        <SlotView key={key} token={{ kind: "audio", source: "", fileName, isFromFrontSide: false }} />
      )
    );
  }
  if (tag === "input") return convertInput(element, key);
  const children = () => convertInside(contentOf(element));
  if (isHintLink(element)) {
    const body = siblings.slice(key).find(isHintBody);
    return (
      body && (
        <HintToggle key={key} label={textOf(element.childNodes).trim()}>
          {convertInside(childrenOf(body))}
        </HintToggle>
      )
    );
  }
  if (tag === "code" && attributeOf(element, "id") === "typeans") {
    return <TypeAnswerComparisonPanel key={key} html={innerHtml(element)} />;
  }
  const hidden = attributeOf(element, "data-cloze");
  if (hidden !== undefined && (hasClass(element, "cloze") || hasClass(element, "cloze-highlight"))) {
    const hint = attributeOf(element, "data-hint") ?? innerHtml(element);
    return (
      <ClozeRevealChip
        key={key}
        hint={stripHtmlToSummary(hint)}
        shownHint={convertHtml(hint, styles, element)}
      >
        {convertHtml(hidden, styles, element)}
      </ClozeRevealChip>
    );
  }
  const link = tag === "a" && webLink(attributeOf(element, "href") ?? "");
  if (link) {
    return (
      <a
        key={key}
        href={link}
        target="_blank"
        rel="noopener noreferrer"
        style={styleOfElement(element, styles)}
      >
        {children()}
      </a>
    );
  }
  const shownTag = tags.get(tag) ?? "span";
  const style = styleOf(element, styles);
  const props = { key, ...attributesOf(element), className: classNameOf(element), style };
  if (["br", "hr", "wbr", "col"].includes(shownTag)) return createElement(shownTag, props);
  const [, inline, isRow] = /^(inline-)?(flex|grid)/.exec(style?.display ?? "") ?? [];
  if (!isRow || tableParts.has(tag)) return createElement(shownTag, props, ...children());
  props.style = { ...style, display: inline ? "inline-block" : "block" };
  return createElement(shownTag, props, ...setApart(children(), style?.flexDirection));
}

/** What its author placed each by itself is a text here, and its words need blanks or lines between them. */
const setApart = (parts: ReactNode[], direction = "row"): ReactNode[] =>
  direction.startsWith("column") ? parts.map(onOwnLine) : parts.flatMap((part) => [part, " "]);

/** What has one already keeps its place: the first block of a card begins without a margin. */
function onOwnLine(part: ReactNode, index: number): ReactNode {
  if (typeof part === "string" && !part.trim()) return null;
  return isValidElement(part) && part.type === "div" ? part : <div key={index}>{part}</div>;
}

const contentOf = (element: HtmlElement) =>
  tableParts.has(element.tagName)
    ? element.childNodes.filter((node) => isElement(node) || ("value" in node && node.value.trim()))
    : element.childNodes;

function convertInput(element: HtmlElement, key: number): ReactNode {
  const type = attributeOf(element, "type") ?? "text";
  // In lists of tasks and answers, they say which are the right ones.
  if (type === "checkbox" || type === "radio")
    return attributeOf(element, "checked") === undefined ? "☐ " : "☑ ";
  if (type !== "text") return null;
  if (hasClass(element, "cloze-typeans") || attributeOf(element, "data-blank-index") !== undefined) {
    return <BlankPlaceholderChip key={key} hint={attributeOf(element, "data-hint")} />;
  }
  const field = attributeOf(element, "data-field") ?? attributeOf(element, "data-field-name");
  return field !== undefined || attributeOf(element, "id") === "typeans" ? (
    <InlineTypeAnswerField key={key} fieldName={field ?? ""} isAlone={isAloneInLine(element)} />
  ) : null;
}

function attributesOf(element: HtmlElement): Record<string, string | boolean> {
  const attributes: Record<string, string | boolean> = {};
  for (const { name, value } of element.attrs) {
    const reactName = attributeNames.get(name);
    if (reactName) attributes[reactName] = name === "reversed" || name === "open" || value;
  }
  return attributes;
}

function classNameOf(element: HtmlElement): string | undefined {
  const names = (attributeOf(element, "class") ?? "").split(/\s+/).map((name) => classLooks.get(name));
  if (element.tagName === "p") names.push("card-paragraph");
  if (attributeOf(element, "id") === "typearrow") names.push("card-type-arrow");
  return names.filter(Boolean).join(" ") || undefined;
}

/** `<ol type="A">`: the letter case matters. */
const listMarkers = new Map([
  ["1", "decimal"],
  ["a", "lower-alpha"],
  ["A", "upper-alpha"],
  ["i", "lower-roman"],
  ["I", "upper-roman"],
  ["disc", "disc"],
  ["circle", "circle"],
  ["square", "square"],
]);

function styleOf(element: HtmlElement, styles: CardStyles): CSSProperties | undefined {
  const read = (name: string) => attributeOf(element, name);
  const align = element.tagName === "center" ? "center" : read("align");
  const isFont = element.tagName === "font";
  const isHidden = read("hidden") !== undefined;
  // Text takes the room that it needs. Empty cells need theirs, such as those of a chess board.
  const { height, maxHeight: _, ...sheetStyle } = styleOfElement(element, styles);
  const style: CSSProperties = {
    ...sheetStyle,
    ...(height && ["td", "th"].includes(element.tagName) && { height }),
    ...(align && { textAlign: align as CSSProperties["textAlign"] }),
    ...groundStyle(read("bgcolor") ?? ""),
    ...(isFont && read("size") && { fontSize: parseFontSize(read("size")!) }),
    ...(["ol", "ul", "li"].includes(element.tagName) &&
      read("type") && { listStyleType: listMarkers.get(read("type")!) }),
    ...(isHidden && { display: "none" }),
    // The ink after the ground, which brings one along.
    ...applyInlineStyles(`${isFont ? `color:${read("color") ?? ""};` : ""}${read("style") ?? ""}`),
  };
  // There is room for the strokes of a character or two.
  if (style.fontSize === largestSize && /^\s*\p{Script=Han}{1,2}\s*$/u.test(textOf(element.childNodes)))
    style.fontSize = "min(7.5rem, 30vw)";
  return Object.keys(style).length ? style : undefined;
}

/** How large a style sheet wants a picture, and its edge: without one, half of a white and red flag is gone. */
function sizeOf(image: HtmlElement, styles: CardStyles): CSSProperties {
  const { width, height, maxWidth, maxHeight, border } = styleOfElement(image, styles);
  return { width, height, maxWidth, maxHeight, border };
}

function pictureSize(markup: string, slot: HtmlElement, styles: CardStyles): CSSProperties | undefined {
  const image = styles.rules.size > 0 && parseHtml(markup).find(isElement);
  if (!image) return undefined;
  image.parentNode = slot.parentNode;
  return sizeOf(image, styles);
}

/** A drawing in the text is shown as a picture: as such it can neither run nor load anything. */
function svgAddress(element: HtmlElement): string {
  limitUses([element]);
  const markup = outerHtml([element]).replaceAll("&nbsp;", "&#160;");
  const source = markup.includes("xmlns=")
    ? markup
    : markup.replace("<svg", '<svg xmlns="http://www.w3.org/2000/svg"');
  return `data:image/svg+xml,${encodeURIComponent(source)}`;
}
