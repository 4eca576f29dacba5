import { decodeEntities } from "../../../core/text/html";
import { encodeText } from "../../editor/richText/writeField";

const blockNames = "ul|ol|li|p|div|h[1-6]|blockquote|pre|table|thead|tbody|tr|th|td|hr";
const inlineNames = "b|strong|i|em|u|s|del|sub|sup|mark|code|small|ruby|rt|rp|br";
const tag = new RegExp(
  `(<\\/?(?:${blockNames}|${inlineNames}))(?:\\s+[\\w:-]+\\s*=\\s*(?:"[^"<]*"|'[^'<]*'))*\\s*\\/?>`,
  "i",
);
// The lookbehind matches line breaks only from the first one. Otherwise, thousands would take seconds.
const aroundBlocks = new RegExp(`(?:(?<!<br>)(?:<br>)+)?(<\\/?(?:${blockNames})>)(?:<br>)*`, "gi");
const fence = /\n?```([\w+#-]*)[^\S\n]*\n([\s\S]*?)\n?```\n?/;

/**
 * Converts text from an AI to the HTML of a field. Simple tags stay, without their attributes. Markdown for
 * code, bold and italic words is converted. Any other "<" becomes text.
 */
export function writtenHtml(text: string): string {
  if (!/[<&`*\r\n\u00a0]| {2}/.test(text)) return text.trim();
  // `fence` captures language and code, so the pieces are: text, language, code, text and so on.
  const pieces = text.trim().replace(/\r\n?/g, "\n").split(fence);
  let html = "";
  for (let at = 0; at < pieces.length; at += 3) {
    html += proseHtml(pieces[at]!);
    const code = pieces[at + 2];
    if (code === undefined) continue;
    const language = pieces[at + 1] ? ` class="language-${pieces[at + 1]}"` : "";
    html += `<pre><code${language}>${encodeText(code)}</code></pre>`;
  }
  return html;
}

function proseHtml(text: string): string {
  return (
    text
      // Tags within code are part of the card's text.
      .replace(/`([^`\n]+)`/g, (_, code: string) => `\u0001${code.replaceAll("<", "\u0003")}\u0002`)
      .split(tag)
      .map((piece, index) => (index % 2 ? `${piece.toLowerCase()}>` : encodeText(decodeEntities(piece))))
      .join("")
      .replaceAll("\u0001", "<code>")
      .replaceAll("\u0002", "</code>")
      .replaceAll("\u0003", "&lt;")
      .replace(/\*\*([^*\s](?:[^*\n]*[^*\s])?)\*\*/g, "<b>$1</b>")
      .replace(/(?<![\w*])\*(\p{L}(?:[^*\n]*[\p{L}\p{N}.])?)\*(?![\w*])/gu, "<i>$1</i>")
      .replaceAll("\n", "<br>")
      .replace(aroundBlocks, "$1")
  );
}
