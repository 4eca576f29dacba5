import { useMemo } from "react";
import { convertHtml } from "./convertHtmlNodes";

/** The HTML of a field or of a piece of a card, with its sounds, pictures and formulas. */
export function NativeHtmlText({ html }: { html: string }) {
  const content = useMemo(() => convertHtml(html), [html]);
  return (
    <div dir="auto" className="card-text">
      {content}
    </div>
  );
}
