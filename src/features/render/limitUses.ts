import {
  attributeOf,
  childrenOf,
  findElements,
  type HtmlElement,
  type HtmlNode,
  isElement,
} from "../../core/text/html";

/** Shapes of a drawing, with all that its `<use>` elements repeat. */
const mostShapes = 20_000;

/**
 * A drawing can repeat a part that repeats another one: eight lines then draw a hundred million shapes, and stop the phone.
 * Such a drawing loses its repetitions.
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
    // What repeats itself is drawn once.
    counted.set(element, 1);
    let shapes = 1;
    const target = element.tagName === "use" && byId.get(referenceOf(element));
    if (target) shapes += shapesOf(target);
    for (const child of childrenOf(element)) {
      if (shapes > mostShapes) break;
      if (isElement(child)) shapes += shapesOf(child);
    }
    counted.set(element, shapes);
    return shapes;
  };
  const drawn = uses.reduce((sum, use) => sum + shapesOf(use), 0);
  if (drawn > mostShapes) for (const use of uses) use.attrs = [];
}

const referenceOf = (use: HtmlElement) =>
  use.attrs
    .find(({ name }) => name === "href")
    ?.value.trim()
    .replace(/^#/, "");
