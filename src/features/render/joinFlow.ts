import { isBlankHtml } from "../../core/text/html";
import type { BlockToken, ContentToken, FlowToken } from "./contentTokens";

/** HTML in which `<content-slot data-index="n"></content-slot>` stands for `slots[n]`. */
export interface ContentFlow {
  readonly kind: "flow";
  readonly html: string;
  readonly slots: readonly FlowToken[];
}

export const slotTagName = "content-slot";

/** Joins neighbouring flow tokens into one HTML text. Block tokens stay as they are. */
export function joinFlow(tokens: readonly ContentToken[]): (ContentFlow | BlockToken)[] {
  const pieces: (ContentFlow | BlockToken)[] = [];
  let html = "";
  let slots: FlowToken[] = [];
  const close = () => {
    // Skips HTML without content. Around the options of a question, often only empty boxes are left.
    if (slots.length || !isBlankHtml(html) || /<(?:input|iframe)\b/i.test(html))
      pieces.push({ kind: "flow", html, slots });
    html = "";
    slots = [];
  };
  for (const token of tokens) {
    switch (token.kind) {
      case "text":
        html += token.text;
        break;
      case "audio":
      case "tts":
      case "image":
      case "occlusion":
      case "math":
      case "code":
        html += `<${slotTagName} data-index="${slots.length}"></${slotTagName}>`;
        slots.push(token);
        break;
      default:
        close();
        pieces.push(token);
    }
  }
  close();
  return pieces;
}
