/** A cloze marker, such as `{{c1::Paris::city}}`. It may contain others. */
export interface ClozeMarker {
  readonly start: number;
  readonly end: number;
  /** The numbers of its cards: `{{c1,2::…}}` belongs to two. */
  readonly numbers: readonly number[];
  /** May contain further markers, which need another scan. */
  readonly content: string;
  readonly hint?: string;
}

/** The positive integers in a list such as "2,1", without duplicates, in the order written. */
export function parseIntSet(list: string | undefined): number[] {
  const numbers = (list ?? "").split(",").map((part) => (/^\s*\d+\s*$/.test(part) ? Number(part) : 0));
  return [...new Set(numbers)].filter((number) => number > 0);
}

interface OpenMarker {
  start: number;
  contentStart: number;
  list: string;
  /** The closed markers inside. They are used instead if this one is never closed. */
  inner: ClozeMarker[];
  /** How many single "{" of the content are not closed yet. Formulas have many. */
  openBraces: number;
}

/** A limit against texts that are made to exhaust the phone. */
const maxNesting = 50;

/** Finds the outermost markers, in order. A marker that is never closed is treated as text. */
export function scanClozeMarkers(text: string): ClozeMarker[] {
  if (!text.includes("{{c")) return [];
  const markers: ClozeMarker[] = [];
  const open: OpenMarker[] = [];
  for (const match of text.matchAll(/\{\{c([\d,]+)::|\{|\}+/g)) {
    const [sign, list] = match;
    const current = open.at(-1);
    if (list !== undefined) {
      if (open.length === maxNesting) return [];
      const contentStart = match.index + sign.length;
      open.push({ start: match.index, contentStart, list, inner: [], openBraces: 0 });
    } else if (sign === "{") {
      if (current) current.openBraces += 1;
    } else {
      closeMarkers(match.index, sign.length);
    }
  }
  for (const { inner } of open) markers.push(...inner);
  return markers.sort((one, other) => one.start - other.start);

  function closeMarkers(index: number, length: number) {
    let position = index;
    let remaining = length;
    for (let current = open.at(-1); current && remaining > 0; current = open.at(-1)) {
      // The last two braces close the marker. Those before them belong to its content.
      const innerBraces = Math.min(current.openBraces, remaining > 1 ? remaining - 2 : remaining);
      current.openBraces -= innerBraces;
      position += innerBraces;
      remaining -= innerBraces;
      if (remaining < 2) return;
      open.pop();
      (open.at(-1)?.inner ?? markers).push(closedMarker(current, position));
      position += 2;
      remaining -= 2;
    }
  }

  function closedMarker({ start, contentStart, list }: OpenMarker, contentEnd: number): ClozeMarker {
    const body = text.slice(contentStart, contentEnd);
    // Hints contain no braces, so a "::" in a formula or in a nested marker does not start one.
    const hintStart = body.endsWith("{") ? -1 : body.indexOf("::", body.lastIndexOf("}") + 1);
    const end = contentEnd + 2;
    const numbers = parseIntSet(list);
    return hintStart < 0
      ? { start, end, numbers, content: body }
      : { start, end, numbers, content: body.slice(0, hintStart), hint: body.slice(hintStart + 2) };
  }
}

/** Replaces the outermost markers. */
export function replaceClozeMarkers(text: string, replace: (marker: ClozeMarker) => string): string {
  let result = "";
  let end = 0;
  for (const marker of scanClozeMarkers(text)) {
    result += text.slice(end, marker.start) + replace(marker);
    end = marker.end;
  }
  return result + text.slice(end);
}

/** Replaces all markers by their content. */
export function revealClozes(text: string): string {
  return replaceClozeMarkers(text, ({ content }) => revealClozes(content));
}

/** Replaces all markers by their content, highlighted as on the back of a card. */
export function markClozes(text: string): string {
  return replaceClozeMarkers(text, ({ content }) => `<span class="cloze">${markClozes(content)}</span>`);
}

/** The card numbers of all markers, including nested ones. */
export function clozeNumbersOf(text: string): number[] {
  const numbers = scanClozeMarkers(text).flatMap((marker) => [
    ...marker.numbers,
    ...clozeNumbersOf(marker.content),
  ]);
  return [...new Set(numbers)].sort((one, other) => one - other);
}

/** Renumbers the markers of several texts in reading order: "c3, c1, c3" becomes "c1, c2, c1". */
export function renumberClozes(texts: readonly string[]): string[] {
  const numbers = new Map<number, number>();
  const renumber = (text: string): string =>
    replaceClozeMarkers(text, ({ start, end, numbers: old, content }) => {
      const marker = text.slice(start, end);
      const list = old.map((number) => {
        if (!numbers.has(number)) numbers.set(number, numbers.size + 1);
        return numbers.get(number);
      });
      const contentStart = marker.indexOf("::") + 2;
      const hintAndEnd = marker.slice(contentStart + content.length);
      return `{{c${old.length > 0 ? list : 0}::${renumber(content)}${hintAndEnd}`;
    });
  return texts.map(renumber);
}
