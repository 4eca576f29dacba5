import { createElement, type ReactNode } from "react";
import { flushSync } from "react-dom";
import { createRoot } from "react-dom/client";
import { ContainerProvider } from "../state/atom";
import type { Container } from "../state/createContainer";

/** What React reads of a page that has no elements. */
const page = Object.assign(new EventTarget(), { nodeType: 9, defaultView: { HTMLIFrameElement: class {} } });

/**
 * For tests: runs the hooks of a component that returns no elements, so that neither a browser nor a copy of one is
 * needed. As after a tap, `flushSync` renders all changes. Returns the function that unmounts the component.
 */
export function runHooks(container: Container, component: () => ReactNode): () => void {
  Object.assign(globalThis, {
    window: { ...page.defaultView, document: page, event: { type: "click" } },
    document: page,
  });
  const element = Object.assign(new EventTarget(), { nodeType: 1, tagName: "DIV", ownerDocument: page });
  const root = createRoot(element as unknown as Element);
  flushSync(() =>
    root.render(createElement(ContainerProvider, { store: container }, createElement(component))),
  );
  return () => flushSync(() => root.unmount());
}
