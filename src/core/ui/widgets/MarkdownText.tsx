import Markdown from "react-markdown";

/** Markdown from the server. HTML in it stays text, and links lead only to web pages and mail, outside the app. */
export function MarkdownText({ children }: { children: string }) {
  return (
    <article
      data-selectable
      className="text-ink text-sm leading-relaxed [&_a]:font-semibold [&_a]:text-brand [&_a]:underline [&_a]:underline-offset-4 [&_h1]:mb-3 [&_h1]:font-bold [&_h1]:text-xl [&_h2]:mt-6 [&_h2]:mb-1.5 [&_h2]:font-bold [&_h2]:text-base [&_h3]:mt-4 [&_h3]:mb-1 [&_h3]:font-semibold [&_li]:my-0.5 [&_ol]:list-decimal [&_ol]:pl-5 [&_p]:my-2 [&_ul]:list-disc [&_ul]:pl-5 [&>*:first-child]:mt-0"
    >
      <Markdown
        urlTransform={(address) => (/^(https?:\/\/|mailto:)/i.test(address) ? address : "")}
        components={{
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
        }}
      >
        {children}
      </Markdown>
    </article>
  );
}
