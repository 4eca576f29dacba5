import { memo } from "react";
import Markdown, { type Options } from "react-markdown";
import { markdownBlocks } from "../../text/markdownBlocks";
import { webLink } from "../../text/webLink";
import { ErrorBoundary } from "../ErrorBoundary";

/** What a text may have beyond the usual signs. Give the same object each time. */
export interface MarkdownDialect {
  plugins: Options["remarkPlugins"];
  components: Options["components"];
  /** Other spellings, made those that Markdown knows. It gets one block at a time. */
  prepare: (block: string) => string;
}

interface MarkdownTextProps {
  dialect?: MarkdownDialect;
  children: string;
}

/**
 * Markdown of others. HTML in it stays text, and links lead only to web pages and mail, outside the app. A text that grows
 * may be given anew for each word.
 */
export function MarkdownText({ dialect, children }: MarkdownTextProps) {
  const blocks = markdownBlocks(children);
  const rest = blocks.splice(mostBlocks).join("\n");
  if (rest) blocks.push(rest);
  return (
    <article
      data-selectable
      className="text-wrap text-ink text-sm leading-relaxed [&_a]:font-semibold [&_a]:text-brand [&_a]:underline [&_a]:underline-offset-4 [&_h1]:mb-3 [&_h1]:font-bold [&_h1]:text-xl [&_h2]:mt-6 [&_h2]:mb-1.5 [&_h2]:font-bold [&_h2]:text-base [&_:is(h3,h4,h5,h6)]:mt-4 [&_:is(h3,h4,h5,h6)]:mb-1 [&_:is(h3,h4,h5,h6)]:font-bold [&_li]:my-0.5 [&_ol]:list-decimal [&_ol]:pl-5 [&_p]:my-2 [&_ul]:list-disc [&_ul]:pl-5 [&>*:first-child]:mt-0"
    >
      {blocks.map((block, index) => (
        // A text grows at its end, so its place is all that names a block.
        <Block key={`${index}`} text={block} dialect={dialect} />
      ))}
    </article>
  );
}

const ownComponents: Options["components"] = {
  a: ({ href, children }) =>
    href ? (
      <a href={href} target="_blank" rel="noopener noreferrer">
        {children}
      </a>
    ) : (
      <span>{children}</span>
    ),
  // A picture would tell its own server who reads this.
  img: ({ alt }) => <span>{alt}</span>,
};

/** More than anybody reads. Laying it out would hold the page up, or end it. */
const longestBlock = 10_000;
const mostBlocks = 500;
const tooDeep = /^(?:[ \t]*(?:>|(?:[-*+]|\d{1,9}[.)])(?=[ \t]))){20}/m;

const Block = memo(function Block({ text, dialect }: { text: string; dialect?: MarkdownDialect }) {
  const plain = <p className="whitespace-pre-wrap [overflow-wrap:anywhere]">{text}</p>;
  if (text.length > longestBlock || tooDeep.test(text)) return plain;
  return (
    <ErrorBoundary fallback={() => plain}>
      <Markdown
        remarkPlugins={dialect?.plugins}
        urlTransform={(address) => webLink(address) ?? (/^mailto:/i.test(address) ? address : "")}
        components={{ ...ownComponents, ...dialect?.components }}
      >
        {dialect ? dialect.prepare(text) : text}
      </Markdown>
    </ErrorBoundary>
  );
});
