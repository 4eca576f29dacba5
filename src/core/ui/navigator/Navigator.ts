import type { ReactNode } from "react";
import type { Text } from "../../text/Text";

/** Names a page together with what it needs and what it gives back; `src/app/pages.ts` says which screen it is. */
export interface PageKey<Params, Result = void> {
  readonly name: string;
  readonly types?: { params: Params; result: Result };
}

export function pageKey<Params = undefined, Result = void>(name: string): PageKey<Params, Result> {
  return { name };
}

export type CloseLayer<Result> = (result?: Result) => void;

/** One thing that lies on the screen: a page, a sheet or dialog over it, or a mode that the page is in. */
export interface Layer {
  readonly id: number;
  readonly kind: "page" | "sheet" | "dialog" | "mode";
  /** For a page: which one, and its parameters. */
  readonly page?: { name: string; params: unknown };
  readonly render?: () => ReactNode;
  /** A tap beside it does not close it: it holds something that would be lost. */
  readonly isFirm?: boolean;
  /** False while it leaves the screen. */
  readonly isOpen: boolean;
  readonly close: CloseLayer<unknown>;
}

export interface ConfirmQuestion {
  title: Text;
  body?: Text;
  /** What the button says that does it. */
  confirm: Text;
  /** What the other one says; "Cancel" where it only closes the question. */
  refuse?: Text;
  danger?: boolean;
}

type ParamsOf<Params> = Params extends undefined ? [] : [params: Params];

/**
 * The stack of pages, sheets and dialogs. Whoever opens one waits for its result. Each has its own step in the
 * browser's history, so the phone's back button closes the topmost.
 */
export class Navigator {
  private layers: readonly Layer[] = [];
  private readonly listeners = new Set<() => void>();
  private lastId = 0;
  private historyDepth = 0;
  private isTravelling = false;

  constructor(
    private readonly confirmWith: (question: ConfirmQuestion, close: CloseLayer<boolean>) => ReactNode,
  ) {}

  push<Params, Result>(
    key: PageKey<Params, Result>,
    ...[params]: ParamsOf<Params>
  ): Promise<Result | undefined> {
    return this.open<Result>({ kind: "page", page: { name: key.name, params } });
  }

  showSheet<Result = void>(render: (close: CloseLayer<Result>) => ReactNode): Promise<Result | undefined> {
    return this.open<Result>({ kind: "sheet" }, render);
  }

  showDialog<Result = void>(
    render: (close: CloseLayer<Result>) => ReactNode,
    { isFirm }: Pick<Layer, "isFirm"> = {},
  ): Promise<Result | undefined> {
    return this.open<Result>({ kind: "dialog", isFirm }, render);
  }

  async confirm(question: ConfirmQuestion): Promise<boolean> {
    return (await this.ask(question)) ?? false;
  }

  /** For a question whose "no" does something, too. Nothing when the learner closes it. */
  ask(question: ConfirmQuestion): Promise<boolean | undefined> {
    return this.showDialog<boolean>((close) => this.confirmWith(question, close));
  }

  /**
   * For a state of a page that the back button ends before it leaves the page, such as picking several cards. The
   * returned function ends it too.
   */
  enterMode(onEnd: () => void): () => void {
    const ended = this.open({ kind: "mode" });
    const { id, close } = this.layers.at(-1)!;
    ended.then(() => {
      this.remove(id);
      onEnd();
    });
    return close;
  }

  /** Closes the topmost layer and hands the result to the one who opened it. */
  back(result?: unknown) {
    this.topmost()?.close(result);
  }

  /**
   * For a tap beside a sheet or dialog, or a swipe: the same as the back button, which may have to ask first. What lies
   * under another one hears nothing.
   */
  dismiss(id: number) {
    const top = this.openLayers().findLast(({ kind }) => kind !== "mode");
    if (top?.id === id) this.back();
  }

  /** Closes everything over the home shell, which then shows its first tab. Whoever wants another one waits, and opens it. */
  async backToHome(): Promise<void> {
    for (const layer of this.openLayers().reverse()) layer.close();
  }

  readonly getLayers = (): readonly Layer[] => this.layers;

  readonly subscribe = (listener: () => void): (() => void) => {
    this.listeners.add(listener);
    return () => this.listeners.delete(listener);
  };

  /** A closed layer stays until its way out has been shown. */
  remove(id: number) {
    this.change(this.layers.filter((layer) => layer.id !== id));
  }

  /** Follows the browser's history until the returned function is called. */
  listenToHistory(): () => void {
    this.historyDepth = depthOf(window.history.state);
    this.followHistory();
    const onPopState = (event: PopStateEvent) => {
      this.historyDepth = depthOf(event.state);
      const wasOurs = this.isTravelling;
      this.isTravelling = false;
      if (!wasOurs) {
        for (const layer of this.openLayers().slice(this.historyDepth).reverse()) layer.close();
      }
      this.followHistory();
    };
    window.addEventListener("popstate", onPopState);
    return () => window.removeEventListener("popstate", onPopState);
  }

  /** The frame of a card has covered them with its own: they stand on top again, and the back button finds them. */
  renewSteps() {
    for (let depth = 0; depth <= this.historyDepth; depth += 1) window.history.pushState({ depth }, "");
  }

  private open<Result>(
    layer: Pick<Layer, "kind" | "page" | "isFirm">,
    render?: (close: CloseLayer<Result>) => ReactNode,
  ): Promise<Result | undefined> {
    return new Promise((resolve) => {
      this.lastId += 1;
      const id = this.lastId;
      const close: CloseLayer<Result> = (result) => {
        if (!this.layers.some((each) => each.id === id && each.isOpen)) return;
        this.change(this.layers.map((each) => (each.id === id ? { ...each, isOpen: false } : each)));
        this.followHistory();
        resolve(result);
      };
      this.change([
        ...this.layers,
        {
          ...layer,
          id,
          isOpen: true,
          close: close as CloseLayer<unknown>,
          render: render && (() => render(close)),
        },
      ]);
      this.followHistory();
    });
  }

  private openLayers() {
    return this.layers.filter((layer) => layer.isOpen);
  }

  private topmost() {
    return this.openLayers().at(-1);
  }

  private change(layers: readonly Layer[]) {
    this.layers = layers;
    for (const listener of this.listeners) listener();
  }

  /**
   * Brings the history to as many steps as there are layers. Going back takes the browser a moment, and a step that
   * was added meanwhile would be the one it leaves; so we wait for it to arrive and look again.
   */
  private followHistory() {
    if (this.isTravelling || typeof window === "undefined") return;
    const wanted = this.openLayers().length;
    while (this.historyDepth < wanted) {
      this.historyDepth += 1;
      window.history.pushState({ depth: this.historyDepth }, "");
    }
    if (this.historyDepth > wanted) {
      this.isTravelling = true;
      travel(wanted - this.historyDepth);
    }
  }
}

/** By the page's own steps: the frame of a card may have added some, which `history.go` would count. */
function travel(steps: number) {
  const { navigation } = window;
  const target = navigation?.entries()[(navigation.currentEntry?.index ?? 0) + steps];
  if (target) navigation.traverseTo(target.key);
  else window.history.go(steps);
}

const depthOf = (state: unknown): number => (state as { depth?: number } | null)?.depth ?? 0;
