import type { ReactNode } from "react";
import type { Text } from "../../text/Text";

/**
 * The name of a page, with the types of its parameters and its result. `src/app/pages.ts` has the screens.
 */
export interface PageKey<Params, Result = void> {
  readonly name: string;
  readonly types?: { params: Params; result: Result };
}

export function pageKey<Params = undefined, Result = void>(name: string): PageKey<Params, Result> {
  return { name };
}

export type CloseLayer<Result> = (result?: Result) => void;

/** An entry of the stack: a page, a sheet or dialog, or a mode of the page. */
export interface Layer {
  readonly id: number;
  readonly kind: "page" | "sheet" | "dialog" | "mode";
  /** Only for pages. */
  readonly page?: { name: string; params: unknown };
  readonly render?: () => ReactNode;
  /** Whether it stays open after a tap outside, because the learner's input would be lost. */
  readonly isFirm?: boolean;
  /** Whether it changes nothing on the screen, such as a form that will ask before it closes. */
  readonly isInvisible?: boolean;
  /** False during the closing animation. */
  readonly isOpen: boolean;
  readonly close: CloseLayer<unknown>;
}

export interface ConfirmQuestion {
  title: Text;
  body?: Text;
  /** The label of the confirming button. */
  confirm: Text;
  /** The label of the other button. By default "Cancel". */
  refuse?: Text;
  danger?: boolean;
}

type ParamsOf<Params> = Params extends undefined ? [] : [params: Params];

/**
 * The stack of pages, sheets and dialogs. Opening one returns a promise of its result. Each has an entry in
 * the browser's history, so that the phone's back button closes the topmost one.
 */
export class Navigator {
  private layers: readonly Layer[] = [];
  private readonly listeners = new Set<() => void>();
  private lastId = 0;
  private historyDepth = 0;
  private isTravelling = false;
  /** Whether the learner has not touched the page since they pressed the phone's back button. */
  private hasJustGoneBack = false;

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

  /** For a question whose "no" also does something. Returns `undefined` if the learner closes it. */
  ask(question: ConfirmQuestion): Promise<boolean | undefined> {
    return this.showDialog<boolean>((close) => this.confirmWith(question, close));
  }

  /**
   * Starts a mode of the page, such as selecting several cards. The back button ends it before it closes the
   * page. The returned function ends it, too.
   */
  enterMode(onEnd: () => void, options: Pick<Layer, "isInvisible"> = {}): () => void {
    const ended = this.open({ kind: "mode", ...options });
    const { id, close } = this.layers.at(-1)!;
    ended.then(() => {
      this.remove(id);
      onEnd();
    });
    return close;
  }

  /** Closes the topmost layer, and passes the result to its opener. */
  back(result?: unknown) {
    this.topmost()?.close(result);
  }

  /**
   * Called after a swipe or a tap outside of a sheet or dialog. Like the back button, it may ask first. Only
   * works for the topmost one.
   */
  dismiss(id: number) {
    const top = this.openLayers().findLast(({ kind }) => kind !== "mode");
    if (top?.id === id) this.back();
  }

  /**
   * Closes all layers above the home shell, which then shows its first tab. To open another, wait for this.
   */
  async backToHome(): Promise<void> {
    for (const layer of this.openLayers().reverse()) layer.close();
  }

  readonly getLayers = (): readonly Layer[] => this.layers;

  readonly subscribe = (listener: () => void): (() => void) => {
    this.listeners.add(listener);
    return () => this.listeners.delete(listener);
  };

  /** Removes a closed layer after its closing animation. */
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
        this.hasJustGoneBack = true;
        for (const layer of this.openLayers().slice(this.historyDepth).reverse()) layer.close();
      }
      this.followHistory();
    };
    const onInput = () => {
      if (!this.hasJustGoneBack) return;
      this.hasJustGoneBack = false;
      this.followHistory();
    };
    // Screen readers only send a click.
    const inputs = ["pointerup", "keydown", "click"];
    window.addEventListener("popstate", onPopState);
    for (const type of inputs) window.addEventListener(type, onInput, true);
    return () => {
      window.removeEventListener("popstate", onPopState);
      for (const type of inputs) window.removeEventListener(type, onInput, true);
    };
  }

  /**
   * Adds the history entries again after a card's frame has added its own. Otherwise, the back button would
   * only move within the frame.
   */
  restoreHistory() {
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
   * Gives the browser's history one entry per layer. Going back is asynchronous, and would remove an entry
   * that is added meanwhile. So this waits for the `popstate` event, which calls it again.
   *
   * The back button may open a question, such as whether to save. Browsers skip entries that a page adds before
   * the learner touches it again: the next step back would leave the app. So this reuses the entry that the
   * learner has just left. Without one, a layer that opens by itself gets its entry at the next touch.
   */
  private followHistory() {
    if (this.isTravelling || typeof window === "undefined") return;
    const layerCount = this.openLayers().length;
    const steps = layerCount - this.historyDepth;
    const isReusing = steps > 0 && this.hasJustGoneBack && window.navigation !== undefined;
    if (isReusing && !entryAt(steps)?.sameDocument) return;
    if (steps < 0 || isReusing) {
      this.isTravelling = true;
      travel(steps);
      return;
    }
    while (this.historyDepth < layerCount) {
      this.historyDepth += 1;
      window.history.pushState({ depth: this.historyDepth }, "");
    }
  }
}

/** Counts only our own entries. `history.go` would also count those that a card's frame has added. */
function entryAt(steps: number): NavigationHistoryEntry | undefined {
  const { navigation } = window;
  return navigation?.entries()[(navigation.currentEntry?.index ?? 0) + steps];
}

function travel(steps: number) {
  const target = entryAt(steps);
  if (!target) return window.history.go(steps);
  window.navigation.traverseTo(target.key).committed?.catch(({ name }: DOMException) => {
    // Chromium does not find the entries of a tab that it has closed and restored. Going back loads the app again.
    if (name === "InvalidStateError") window.history.go(steps);
  });
}

const depthOf = (state: unknown): number => (state as { depth?: number } | null)?.depth ?? 0;
