import { memo } from "react";
import Markdown, { type Options } from "react-markdown";
import { markdownBlocks } from "../../text/markdownBlocks";
import { webLink } from "../../text/webLink";
import { ErrorBoundary } from "../ErrorBoundary";

/** Extensions of Markdown. Pass the same object each time, or all blocks are rendered again. */
export interface MarkdownDialect {
  plugins: Options["remarkPlugins"];
  components: Options["components"];
  /** Converts other notations to Markdown, one block at a time. */
  prepare: (block: string) => string;
}

interface MarkdownTextProps {
  dialect?: MarkdownDialect;
  children: string;
}

/**
 * Renders Markdown from strangers and AI models. HTML stays text, and links only open web pages and emails,
 * outside the app. While a text is streamed, only its last block is rendered again.
 */
export function MarkdownText({ dialect, children }: MarkdownTextProps) {
  const blocks = markdownBlocks(children);
  const rest = blocks.splice(maxBlocks).join("\n");
  if (rest) blocks.push(rest);
  return (
    <article
      data-selectable
      className="text-wrap text-ink text-sm leading-relaxed [&_a]:font-semibold [&_a]:text-brand [&_a]:underline [&_a]:underline-offset-4 [&_h1]:mb-3 [&_h1]:font-bold [&_h1]:text-xl [&_h2]:mt-6 [&_h2]:mb-1.5 [&_h2]:font-bold [&_h2]:text-base [&_:is(h3,h4,h5,h6)]:mt-4 [&_:is(h3,h4,h5,h6)]:mb-1 [&_:is(h3,h4,h5,h6)]:font-bold [&_li]:my-0.5 [&_ol]:list-decimal [&_ol]:pl-5 [&_p]:my-2 [&_ul]:list-disc [&_ul]:pl-5 [&>*:first-child]:mt-0"
    >
      {blocks.map((block, index) => (
        // Texts grow at their end, so a block is identified by its position.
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
  // Loading a picture would tell its server who reads the text.
  img: ({ alt }) => <span>{alt}</span>,
};

/** Limits for rendering. Longer or deeper texts would freeze or crash the page. */
const maxBlockLength = 10_000;
const maxBlocks = 500;
const tooDeep = /^(?:[ \t]*(?:>|(?:[-*+]|\d{1,9}[.)])(?=[ \t]))){20}/m;

const Block = memo(function Block({ text, dialect }: { text: string; dialect?: MarkdownDialect }) {
  const plain = <p className="whitespace-pre-wrap [overflow-wrap:anywhere]">{text}</p>;
  if (text.length > maxBlockLength || tooDeep.test(text)) return plain;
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
