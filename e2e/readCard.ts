/**
 * Returns what a learner can read in an element, in one line. Words stay separated, "/" is a line break, "←"
 * precedes text to the left of the previous words or above them, and "⧉" text that covers them. The function
 * runs in the page of the element, so it cannot use anything outside of itself.
 */
export async function readCard(root: Element, minContrast: number): Promise<string> {
  if (document.readyState !== "complete") await new Promise((loaded) => addEventListener("load", loaded));

  const pen = new OffscreenCanvas(1, 1).getContext("2d", { willReadFrequently: true })!;
  /** The luminance of colours that are painted over each other. */
  const lightOf = (colors: readonly string[]) => {
    for (const color of colors) {
      pen.fillStyle = color;
      pen.fillRect(0, 0, 1, 1);
    }
    const [red = 0, green = 0, blue = 0] = pen.getImageData(0, 0, 1, 1).data;
    return 0.2126 * (red / 255) ** 2.2 + 0.7152 * (green / 255) ** 2.2 + 0.0722 * (blue / 255) ** 2.2 + 0.05;
  };
  const withParents = (element: Element | null): Element[] =>
    element ? [element, ...withParents(element.parentElement)] : [];

  /** Cards are painted on the app's background. */
  const ground = getComputedStyle(root).getPropertyValue("--surface") || "white";
  const isFaint = (element: Element) => {
    const styles = withParents(element).map((each) => getComputedStyle(each));
    // The contrast with a background picture is unknown.
    if (styles.some(({ backgroundImage }) => backgroundImage !== "none")) return false;
    const grounds = [ground, ...styles.map(({ backgroundColor }) => backgroundColor).reverse()];
    const [paper, ink] = [lightOf(grounds), lightOf([...grounds, styles[0]!.webkitTextFillColor])];
    return Math.max(paper, ink) / Math.min(paper, ink) < minContrast;
  };

  /** Whether text is outside of a box that hides its overflow and cannot be scrolled. */
  const isCutOff = (element: Element, { left, right, top, bottom, height }: DOMRect) => {
    for (const each of withParents(element)) {
      const { display, position, overflowX, overflowY, contain } = getComputedStyle(each);
      const box = each.getBoundingClientRect();
      const isWide = right > box.right + 2 || left < box.left - 2;
      const isHigh = bottom > box.bottom + height / 3 || top < box.top - height / 3;
      const overflow = [isWide && overflowX, isHigh && overflowY, (isWide || isHigh) && contain].join(" ");
      if (display !== "inline" && /hidden|clip|paint/.test(overflow)) return true;
      if (/auto|scroll/.test(overflow)) return box.width < 1;
      if (position === "fixed") return false;
    }
    return false;
  };

  let line = "";
  let last: { start: DOMRect; end: DOMRect } | undefined;
  const write = (text: string, boxes: readonly DOMRect[], element: Element) => {
    const [start, end] = [boxes[0]!, boxes.at(-1)!];
    if (last) {
      const sharedWidth = Math.min(start.right, last.end.right) - Math.max(start.left, last.end.left);
      const sharedHeight = Math.min(start.bottom, last.end.bottom) - Math.max(start.top, last.end.top);
      const isSameLine = sharedHeight > Math.min(start.height, last.end.height) / 2;
      const isOver = isSameLine && sharedWidth > Math.min(start.width, last.end.width) / 2;
      const isBefore = isSameLine
        ? start.left < last.end.left
        : start.top < last.start.top && start.left < last.start.right;
      if (isOver) line += " ⧉ ";
      else if (isBefore) line += " ← ";
      else if (!isSameLine || sharedWidth < -2) line += " ";
    }
    line += boxes.some((box) => isCutOff(element, box)) ? `(cut off: ${text})` : text;
    last = { start, end };
  };

  const range = document.createRange();
  const readText = (text: Text, element: Element) => {
    range.selectNodeContents(text);
    const boxes = [...range.getClientRects()].filter(({ width }) => width > 0.5);
    const isShown = element.checkVisibility({ opacityProperty: true, visibilityProperty: true });
    if (!text.data.trim() || !boxes.length || !isShown) return;
    const keepsLines = getComputedStyle(element).whiteSpace.startsWith("pre");
    const words = keepsLines ? text.data.replaceAll("\n", " / ") : text.data;
    write(isFaint(element) ? `(faint: ${words})` : words, boxes, element);
  };

  const notOfCard = "script, style, button svg, .card-kind, .card-section > h2";
  const read = (element: Element) => {
    if (element.matches(notOfCard) || getComputedStyle(element).display === "none") return;
    if (element.matches("br")) line += " / ";
    if (element.matches("img, svg")) return write(" picture ", [element.getBoundingClientRect()], element);
    const readMark = (place: string) => {
      const { content } = getComputedStyle(element, place);
      // Only words and numbers. Bullets and the like are decoration.
      if (/"[^"]*\p{L}|counter/u.test(content)) line += ` ${content} `;
    };
    readMark("::before");
    for (const node of element.childNodes) {
      if (node instanceof Text) readText(node, element);
      if (node instanceof Element) read(node);
    }
    readMark("::after");
  };
  read(root);
  return line.replace(/\s+/g, " ").trim();
}
