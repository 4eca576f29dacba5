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
import { mediaSourceOf, webEmbedOf } from "../media/webEmbedOf";
import { applyInlineStyles, backgroundStyle, maxSize, parseFontSize } from "./applyInlineStyles";
import { BlankPlaceholderChip } from "./BlankPlaceholderChip";
import { type CardStyles, noStyles, styleOfElement } from "./CardStyles";
import { ClozeRevealChip } from "./ClozeRevealChip";
import { HintToggle } from "./HintToggle";
import { InlineTypeAnswerField } from "./InlineTypeAnswerField";
import { isAloneInLine } from "./isAloneInLine";
import { SlotView } from "./SlotView";
import { TypeAnswerComparisonPanel } from "./TypeAnswerComparisonPanel";

/*
 * The tags that card content may use, and the tag that each becomes. Others are replaced by their children,
 * except for scripts and the like, which are dropped completely. Paragraphs become `div`, because cards
 * contain blocks inside them.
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

/** React does not allow whitespace between the parts of a table. */
const tableParts = new Set("table colgroup thead tbody tfoot tr".split(" "));

/** The allowed attributes, with React's names. */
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

/** Classes from the app's templates and from the comparison of typed answers. */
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

interface ContentContext {
  slots: readonly FlowToken[];
  styles: CardStyles;
}

/** Deeper content is left out, because browsers fail on it. No author goes so far. */
const maxNesting = 200;

/** Converts card HTML with its sounds, pictures and formulas. Styles apply as if it were inside `within`. */
export function convertHtml(html: string, styles = noStyles, within?: HtmlElement): ReactNode[] {
  return joinFlow(AnkiTokenStreamParser.parse(html)).flatMap((piece) => {
    if (piece.kind !== "flow") return [];
    const nodes = parseHtml(piece.html);
    if (within) for (const node of nodes) node.parentNode = within;
    return convertHtmlNodes(nodes, { slots: piece.slots, styles });
  });
}

/**
 * Converts card content to React elements from an allow-list. The content is untrusted: it never reaches
 * `innerHTML`, cannot use the app's classes and ids, and loads nothing.
 */
export function convertHtmlNodes(
  nodes: readonly HtmlNode[],
  context: ContentContext,
  depth = 0,
): ReactNode[] {
  if (depth > maxNesting) return [];
  return nodes.map((node, index) => {
    if (!isElement(node)) return "value" in node ? withAnswerFields(node.value, index) : null;
    // The link before a hint shows its text.
    if (isHintBody(node) && nodes.slice(0, index).some(isHintLink)) return null;
    const convertInside = (inside: readonly HtmlNode[]) => convertHtmlNodes(inside, context, depth + 1);
    return convertElement({ ...context, element: node, key: index, siblings: nodes, convertInside });
  });
}

const isHintLink = (node: HtmlNode) => isElement(node) && node.tagName === "a" && hasClass(node, "hint");
const isHintBody = (node: HtmlNode) => isElement(node) && node.tagName === "div" && hasClass(node, "hint");

/** A button for a script. It would do nothing here, and its label is not part of the card. */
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
  /** Its index among them. */
  key: number;
  convertInside: (nodes: readonly HtmlNode[]) => ReactNode[];
}

function convertElement({ element, siblings, key, slots, styles, convertInside }: ElementPlace): ReactNode {
  const tag = element.tagName;
  const embed = ["iframe", "embed", "object", "video"].includes(tag) && webEmbedOf(element);
  if (embed) {
    return (
      <a key={key} href={embed.href} target="_blank" rel="noopener noreferrer" className="card-picture-note">
        ▶ {embed.hostname}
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
    const fileName = mediaSourceOf(element);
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
  return createElement(shownTag, props, ...separate(children(), style?.flexDirection));
}

/** Separates the children of a flexbox or grid. Here they become ordinary text, whose words would touch. */
const separate = (parts: ReactNode[], direction = "row"): ReactNode[] =>
  direction.startsWith("column") ? parts.map(onOwnLine) : parts.flatMap((part) => [part, " "]);

/** A `div` has its own line. Another one would bring back the top margin of the card's first block. */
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
  // In lists of tasks and answers, they mark the right ones.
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

/** For `<ol type="A">`, where the letter case matters. */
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
  // Text sets its own height. Empty table cells need theirs, for example on a chess board.
  const { height, maxHeight: _, ...sheetStyle } = styleOfElement(element, styles);
  const style: CSSProperties = {
    ...sheetStyle,
    ...(height && ["td", "th"].includes(element.tagName) && { height }),
    ...(align && { textAlign: align as CSSProperties["textAlign"] }),
    ...backgroundStyle(read("bgcolor") ?? ""),
    ...(isFont && read("size") && { fontSize: parseFontSize(read("size")!) }),
    ...(["ol", "ul", "li"].includes(element.tagName) &&
      read("type") && { listStyleType: listMarkers.get(read("type")!) }),
    ...(isHidden && { display: "none" }),
    // After the background, which also sets a text colour.
    ...applyInlineStyles(`${isFont ? `color:${read("color") ?? ""};` : ""}${read("style") ?? ""}`),
  };
  // One or two Chinese characters can be larger, to show their strokes.
  if (style.fontSize === maxSize && /^\s*\p{Script=Han}{1,2}\s*$/u.test(textOf(element.childNodes)))
    style.fontSize = "min(7.5rem, 30vw)";
  return Object.keys(style).length ? style : undefined;
}

/** The size and border of a picture. Without a border, half of a white and red flag would be invisible. */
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

/** Converts an SVG in the text to a picture. As such, it can neither run nor load anything. */
function svgAddress(element: HtmlElement): string {
  limitUses([element]);
  const markup = outerHtml([element]).replaceAll("&nbsp;", "&#160;");
  const source = markup.includes("xmlns=")
    ? markup
    : markup.replace("<svg", '<svg xmlns="http://www.w3.org/2000/svg"');
  return `data:image/svg+xml,${encodeURIComponent(source)}`;
}
