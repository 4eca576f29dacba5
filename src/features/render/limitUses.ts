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
  const shapeCounts = new Map<HtmlElement, number>();
  const shapesOf = (element: HtmlElement): number => {
    const knownCount = shapeCounts.get(element);
    if (knownCount !== undefined) return knownCount;
    // An element that contains itself is drawn once.
    shapeCounts.set(element, 1);
    let shapes = 1;
    const target = element.tagName === "use" && byId.get(referenceOf(element));
    if (target) shapes += shapesOf(target);
    for (const child of childrenOf(element)) {
      if (shapes > maxShapes) break;
      if (isElement(child)) shapes += shapesOf(child);
    }
    shapeCounts.set(element, shapes);
    return shapes;
  };
  const shapeCount = uses.reduce((sum, use) => sum + shapesOf(use), 0);
  if (shapeCount > maxShapes) for (const use of uses) use.attrs = [];
}

const referenceOf = (use: HtmlElement) =>
  use.attrs
    .find(({ name }) => name === "href")
    ?.value.trim()
    .replace(/^#/, "");
