import remarkGfm from "remark-gfm";
import remarkMath from "remark-math";
import { type MarkdownDialect, MarkdownText } from "../../core/ui/widgets/MarkdownText";
import { Formula } from "../render/view/native/Formula";
import { markFormulas } from "./markFormulas";
import { plainMarkup } from "./plainMarkup";
import { repairMarkdown } from "./repairMarkdown";

const components: MarkdownDialect["components"] = {
  pre: ({ children }) => <div className="my-2">{children}</div>,
  code: ({ className = "", children }) => {
    const source = String(children ?? "");
    if (className.includes("language-math"))
      return <Formula latex={source.trim()} isInline={className.includes("math-inline")} />;
    return source.endsWith("\n") || className ? (
      <code className="block overflow-x-auto whitespace-pre rounded-xl bg-raised px-3 py-2.5 font-mono text-xs leading-relaxed">
        {source.trimEnd()}
      </code>
    ) : (
      <code className="rounded bg-raised px-1 py-0.5 font-mono text-[0.9em]">{source}</code>
    );
  },
  table: ({ children }) => (
    <div className="my-2 max-w-full overflow-x-auto">
      <table className="border-collapse text-sm [&_td]:border [&_td]:border-line [&_td]:px-2.5 [&_td]:py-1.5 [&_th]:border [&_th]:border-line [&_th]:bg-raised [&_th]:px-2.5 [&_th]:py-1.5 [&_th]:whitespace-nowrap [&_th]:text-left">
        {children}
      </table>
    </div>
  ),
  blockquote: ({ children }) => (
    <blockquote className="my-2 border-line border-l-3 pl-3 text-muted">{children}</blockquote>
  ),
};

const dialect: MarkdownDialect = {
  plugins: [remarkGfm, remarkMath, plainMarkup],
  components,
  prepare: (block) => markFormulas(repairMarkdown(block)),
};

/** Renders an AI's answer: Markdown with tables, code and formulas. The text is untrusted, like a card's. */
export function AnswerText({ children }: { children: string }) {
  return <MarkdownText dialect={dialect}>{children}</MarkdownText>;
}
