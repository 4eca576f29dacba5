import { cloneElement, Fragment, isValidElement, type ReactElement, type ReactNode } from "react";
import Markdown, { type Options } from "react-markdown";

type Laid = ReactElement<{ children?: ReactNode }>;

/** Words that mean nothing but themselves, wherever they follow. Addresses become links, so they do not belong here. */
const plainWords = /^(?!.*www)[\p{L}\p{N}\p{M} ,.!?'"()，。、！？；：“”（）-]*$/u;

/** Elements whose text may go on. After all others, such as bold words, it goes on beside them. */
const holders: readonly unknown[] = [Fragment, "p", "ul", "ol", "li", "h1", "h2", "h3", "h4"];

/**
 * One block of Markdown that is still being written. Reading it anew for each word would take most of the time, so plain
 * words are put at its end as they are.
 */
export class GrowingMarkdown {
  private last: { source: string; laid: Laid } | undefined;

  constructor(private readonly options: Options) {}

  layOut(source: string): Laid {
    const before = this.last;
    if (before && source !== before.source) {
      // Spaces at the end are not shown until something follows.
      const known = before.source.trimEnd();
      const more = source.startsWith(known) ? source.slice(known.length) : "*";
      const longer =
        /[\p{L},，。]{2}$/u.test(known) && plainWords.test(more) ? withMore(before.laid, more) : undefined;
      this.last = { source, laid: longer ?? this.read(source) };
    } else this.last = before ?? { source, laid: this.read(source) };
    return this.last.laid;
  }

  private read(source: string): Laid {
    return Markdown({ ...this.options, children: source }) as Laid;
  }
}

function withMore(element: Laid, more: string): Laid | undefined {
  if (!holders.includes(element.type)) return undefined;
  const children = [element.props.children ?? []].flat() as ReactNode[];
  const end = children.findLastIndex((child) => child !== "\n");
  const last = children[end];
  if (typeof last === "string") return withChild(element, children, end, last + more);
  if (!isValidElement(last)) return undefined;
  const longer = withMore(last as Laid, more);
  if (longer) return withChild(element, children, end, longer);
  return element.type === Fragment ? undefined : withChild(element, children, end + 1, more);
}

const withChild = (element: Laid, children: ReactNode[], index: number, child: ReactNode): Laid =>
  cloneElement(element, { children: children.with(index, child) });
