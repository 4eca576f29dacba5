/** One hidden piece of a text, `{{c1::Paris::city}}`, which may hold others. */
export interface ClozeMarker {
  readonly start: number;
  readonly end: number;
  /** The cards that ask for it: `{{c1,2::…}}` belongs to two. */
  readonly numbers: readonly number[];
  /** May hold further markers: scan it again. */
  readonly content: string;
  readonly hint?: string;
}

/** Whole numbers above 0 out of a list such as "2,1", each once, in the order written. */
export function parseIntSet(list: string | undefined): number[] {
  const numbers = (list ?? "").split(",").map((part) => (/^\s*\d+\s*$/.test(part) ? Number(part) : 0));
  return [...new Set(numbers)].filter((number) => number > 0);
}

interface OpenMarker {
  start: number;
  contentStart: number;
  list: string;
  /** Markers closed inside; they take its place when it turns out to be never closed. */
  inner: ClozeMarker[];
  /** Single "{" of the content that wait for their "}": formulas are full of them. */
  openBraces: number;
}

/** Deeper than any author goes; only a text made to exhaust the phone nests further. */
const deepestNesting = 50;

/** The outermost markers of a text, in order. A marker that is never closed is ordinary text. */
export function scanClozeMarkers(text: string): ClozeMarker[] {
  if (!text.includes("{{c")) return [];
  const markers: ClozeMarker[] = [];
  const open: OpenMarker[] = [];
  for (const match of text.matchAll(/\{\{c([\d,]+)::|\{|\}+/g)) {
    const [sign, list] = match;
    const current = open.at(-1);
    if (list !== undefined) {
      if (open.length === deepestNesting) return [];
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
    let left = length;
    for (let current = open.at(-1); current && left > 0; current = open.at(-1)) {
      // The last two close the marker; those before them belong to its content.
      const own = Math.min(current.openBraces, left > 1 ? left - 2 : left);
      current.openBraces -= own;
      position += own;
      left -= own;
      if (left < 2) return;
      open.pop();
      (open.at(-1)?.inner ?? markers).push(closedMarker(current, position));
      position += 2;
      left -= 2;
    }
  }

  function closedMarker({ start, contentStart, list }: OpenMarker, contentEnd: number): ClozeMarker {
    const body = text.slice(contentStart, contentEnd);
    // A hint never holds a brace, so a "::" inside a formula or another marker starts none.
    const hintStart = body.endsWith("{") ? -1 : body.indexOf("::", body.lastIndexOf("}") + 1);
    const end = contentEnd + 2;
    const numbers = parseIntSet(list);
    return hintStart < 0
      ? { start, end, numbers, content: body }
      : { start, end, numbers, content: body.slice(0, hintStart), hint: body.slice(hintStart + 2) };
  }
}

/** The text with every outermost marker replaced. */
export function replaceClozeMarkers(text: string, replace: (marker: ClozeMarker) => string): string {
  let result = "";
  let end = 0;
  for (const marker of scanClozeMarkers(text)) {
    result += text.slice(end, marker.start) + replace(marker);
    end = marker.end;
  }
  return result + text.slice(end);
}

/** The text with all markers opened: what the author would read aloud. */
export function revealClozes(text: string): string {
  return replaceClozeMarkers(text, ({ content }) => revealClozes(content));
}

/** The text with its blanks filled in, each marked as the back of a card does. */
export function markClozes(text: string): string {
  return replaceClozeMarkers(text, ({ content }) => `<span class="cloze">${markClozes(content)}</span>`);
}

/** Every number that the markers of a text name, nested ones too: each makes a card. */
export function clozeNumbersOf(text: string): number[] {
  const numbers = scanClozeMarkers(text).flatMap((marker) => [
    ...marker.numbers,
    ...clozeNumbersOf(marker.content),
  ]);
  return [...new Set(numbers)].sort((one, other) => one - other);
}

/** Counts the blanks of several texts anew, in reading order: "c3, c1, c3" becomes "c1, c2, c1". */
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
      const rest = marker.slice(contentStart + content.length);
      return `{{c${old.length > 0 ? list : 0}::${renumber(content)}${rest}`;
    });
  return texts.map(renumber);
}
