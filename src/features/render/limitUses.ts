import {
  attributeOf,
  childrenOf,
  findElements,
  type HtmlElement,
  type HtmlNode,
  isElement,
} from "../../core/text/html";

/** Counts every repetition by a `<use>` element. */
const maxShapes = 20_000;

/**
 * Protects against SVGs whose `<use>` elements repeat each other: eight lines can draw a hundred million
 * shapes and freeze the phone. Removes all `<use>` references of such a drawing.
 */
export function limitUses(nodes: readonly HtmlNode[]): void {
  const elements = findElements(nodes, () => true);
  const uses = elements.filter(({ tagName }) => tagName === "use");
  if (uses.length === 0) return;
  const byId = new Map(elements.map((element) => [attributeOf(element, "id"), element]));
  const counted = new Map<HtmlElement, number>();
  const shapesOf = (element: HtmlElement): number => {
    const known = counted.get(element);
    if (known !== undefined) return known;
    // An element that contains itself is drawn once.
    counted.set(element, 1);
    let shapes = 1;
    const target = element.tagName === "use" && byId.get(referenceOf(element));
    if (target) shapes += shapesOf(target);
    for (const child of childrenOf(element)) {
      if (shapes > maxShapes) break;
      if (isElement(child)) shapes += shapesOf(child);
    }
    counted.set(element, shapes);
    return shapes;
  };
  const drawn = uses.reduce((sum, use) => sum + shapesOf(use), 0);
  if (drawn > maxShapes) for (const use of uses) use.attrs = [];
}

const referenceOf = (use: HtmlElement) =>
  use.attrs
    .find(({ name }) => name === "href")
    ?.value.trim()
    .replace(/^#/, "");
