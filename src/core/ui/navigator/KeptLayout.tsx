import type { HTMLAttributes } from "react";
import { awayProps } from "../inertProps";

interface KeptLayoutProps extends Pick<HTMLAttributes<HTMLElement>, "style" | "inert" | "children"> {
  /** True as soon as other content replaces it. */
  isAway: boolean;
}

/**
 * The outermost element of an `Activity` that fills its place and must reappear at once. React hides elements
 * with `display: none`, after which the browser lays out everything again. This one keeps its layout, and is
 * only not painted. Meanwhile, touches, keys and screen readers do not reach it.
 */
export function KeptLayout({ isAway, ...props }: KeptLayoutProps) {
  return <kept-layout className="absolute inset-0" {...awayProps(isAway)} {...props} />;
}

// React sets `display: none !important` on the element, which only a style sheet in its shadow tree can
// override. The `z-index` keeps the empty box from covering the new content.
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
