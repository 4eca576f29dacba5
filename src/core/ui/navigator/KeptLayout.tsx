import type { HTMLAttributes } from "react";
import { away } from "../outOfReach";

interface KeptLayoutProps extends Pick<HTMLAttributes<HTMLElement>, "style" | "inert" | "children"> {
  /** From the moment in which something else comes into view. */
  isAway: boolean;
}

/**
 * The outermost element of an `Activity` that fills its place and comes back at once. React takes what it hides out of the
 * layout, and the browser would style and lay out everything anew. Here it stays laid out and is only not drawn: neither
 * eyes nor fingers, keys or screen readers reach it meanwhile.
 */
export function KeptLayout({ isAway, ...props }: KeptLayoutProps) {
  return <kept-layout className="absolute inset-0" {...away(isAway)} {...props} />;
}

// React hides by `display: none !important` on the element, and only a style sheet within it can overrule that. Its empty
// box must not lie over what is shown in its place.
const content = `<style>
  @supports (content-visibility: hidden) {
    :host([style*="display: none"]) { display: block !important; content-visibility: hidden; z-index: -1 !important; }
  }
</style><slot></slot>`;

customElements.define(
  "kept-layout",
  class extends HTMLElement {
    constructor() {
      super();
      this.attachShadow({ mode: "open" }).innerHTML = content;
    }
  },
);

declare module "react" {
  namespace JSX {
    interface IntrinsicElements {
      "kept-layout": HTMLAttributes<HTMLElement>;
    }
  }
}
