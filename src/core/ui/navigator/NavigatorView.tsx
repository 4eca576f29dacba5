import {
  Activity,
  type ComponentType,
  type ReactNode,
  type Ref,
  type RefObject,
  useEffect,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
  useSyncExternalStore,
} from "react";
import { blockDoubleTap, followTaps } from "../doubleTap";
import { ErrorBoundary } from "../ErrorBoundary";
import { isInert, useInertProps } from "../inertProps";
import { lazyComponent } from "../lazyComponent";
import { focusTitle } from "./focusTitle";
import { KeptLayout } from "./KeptLayout";
import type { Layer, Navigator } from "./Navigator";
import { Page } from "./Page";
import { ScreenFailure } from "./ScreenFailure";
import { ClosePageContext } from "./useClosePage";

/** Loaded lazily: no dialog or sheet opens before the home screen is shown. */
export const ModalLayer = lazyComponent(async () => (await import("./ModalLayer")).ModalLayer);

/** The screens, by the names of their page keys. */
type PageScreens = Readonly<Record<string, ComponentType<Record<string, unknown>>>>;

const failedPage = (
  <Page>
    <ScreenFailure />
  </Page>
);

interface NavigatorViewProps {
  navigator: Navigator;
  screens: PageScreens;
  /** The content below all pages. */
  home: ReactNode;
}

/** Renders the home shell and all layers above it. */
export function NavigatorView({ navigator, screens, home }: NavigatorViewProps) {
  const layers = useSyncExternalStore(navigator.subscribe, navigator.getLayers);
  useEffect(() => navigator.listenToHistory(), [navigator]);
  useEffect(followTaps, []);
  const openIds = layers.filter((layer) => layer.isOpen && !layer.isInvisible).map(({ id }) => id);
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs whenever a layer opens or closes
  useLayoutEffect(blockDoubleTap, [openIds.join()]);
  const [enteredPages, setEnteredPages] = useState<ReadonlySet<number>>(new Set());
  const topPage = layers.findLastIndex((layer) => layer.kind === "page" && layer.isOpen);
  const coverFrom = layers.findLastIndex(
    (layer) => layer.kind === "page" && layer.isOpen && enteredPages.has(layer.id),
  );
  const shownPage = useRef<HTMLDivElement>(null);
  const dialogOpener = useRef<Opener>(undefined);
  useFocusOnReturn(layers[topPage]?.id, shownPage, dialogOpener);
  useFocusAfterDialog(
    layers.some(({ kind, isOpen }) => isOpen && (kind === "dialog" || kind === "sheet")),
    shownPage,
    dialogOpener,
  );
  const [overlays, setOverlays] = useState<HTMLElement | null>(null);

  // Fully covered layers keep their state, but neither render nor load data until they reappear.
  return (
    <>
      <Activity mode={coverFrom >= 0 ? "hidden" : "visible"}>
        <KeptLayout isAway={topPage >= 0}>
          <div ref={topPage < 0 ? shownPage : undefined} className="size-full">
            {home}
          </div>
        </KeptLayout>
      </Activity>
      {layers.map((layer, index) =>
        layer.kind === "mode" ? null : (
          <Activity key={layer.id} mode={index < coverFrom ? "hidden" : "visible"}>
            {layer.kind === "page" ? (
              <PageLayer
                ref={index === topPage ? shownPage : undefined}
                layer={layer}
                depth={index + 1}
                Screen={screens[layer.page?.name ?? ""]}
                isCovered={index < topPage}
                onEntered={() => setEnteredPages((before) => new Set(before).add(layer.id))}
              />
            ) : (
              <ErrorBoundary
                fallback={() => (
                  <div className="absolute inset-0" style={{ zIndex: index + 1 }}>
                    {failedPage}
                  </div>
                )}
              >
                <ModalLayer
                  layer={layer}
                  depth={index + 1}
                  container={overlays}
                  onDismiss={() => navigator.dismiss(layer.id)}
                />
              </ErrorBoundary>
            )}
          </Activity>
        ),
      )}
      {layers.map(
        ({ id, kind, isOpen }) =>
          !isOpen && kind !== "mode" && <ExitTimer key={id} onEnd={() => navigator.remove(id)} />,
      )}
      <div ref={setOverlays} />
    </>
  );
}

const exitMs = 300;

/** Calls `onEnd` after the closing animation. Uses a timer, since covered layers send no `animationend`. */
function ExitTimer({ onEnd }: { onEnd: () => void }) {
  const latest = useRef(onEnd);
  latest.current = onEnd;
  useEffect(() => {
    const timer = setTimeout(() => latest.current(), exitMs);
    return () => clearTimeout(timer);
  }, []);
  return null;
}

interface Opener {
  element: Element | null;
  /** Whether it had a focus ring. */
  hadRing: boolean;
}

function currentOpener(): Opener {
  const element = document.activeElement;
  return { element, hadRing: element?.matches(":focus-visible") ?? false };
}

/**
 * For keyboards and screen readers: after a page has closed, the focus returns to the button that opened it,
 * or to the title if the button is gone.
 */
function useFocusOnReturn(
  topPage: number | undefined,
  shownPage: RefObject<HTMLElement | null>,
  dialogOpener: RefObject<Opener | undefined>,
) {
  /** For each open page, what had the focus when it opened. */
  const openers = useRef<(Opener & { page: number })[]>([]);
  useLayoutEffect(() => {
    const firstClosed = openers.current.findIndex(({ page }) => topPage === undefined || page > topPage);
    if (firstClosed >= 0) {
      const [opener] = openers.current.splice(firstClosed);
      // Focusing a text field would open the phone's keyboard.
      if (opener?.element instanceof HTMLButtonElement) focusAgain(opener.element, opener);
      const page = shownPage.current;
      if (!page || !opener) return undefined;
      focusTitle(page);
      return followRemoval(opener, page);
    }
    if (topPage !== undefined) {
      const opener = currentOpener();
      const { element } = opener;
      // A menu or dialog that has opened the page no longer exists when the page closes.
      const lasting = (element?.closest("[role=dialog]") && dialogOpener.current) || opener;
      openers.current.push({ page: topPage, ...lasting });
      // Otherwise, pressing the key again would open another page. This also closes the phone's keyboard.
      if (element instanceof HTMLElement && !shownPage.current?.contains(element)) element.blur();
    }
    return undefined;
  }, [topPage, shownPage, dialogOpener]);
}

/** The same for dialogs and sheets. They return the focus themselves, unless their button is gone. */
function useFocusAfterDialog(
  isOpen: boolean,
  shownPage: RefObject<HTMLElement | null>,
  opener: RefObject<Opener | undefined>,
) {
  useLayoutEffect(() => {
    const page = shownPage.current;
    if (!isOpen) return opener.current && page ? followRemoval(opener.current, page) : undefined;
    // A dialog may open another one.
    if (page?.contains(document.activeElement)) opener.current = currentOpener();
    return undefined;
  }, [isOpen, shownPage, opener]);
}

/**
 * An action on a closed page or dialog may remove the button that opened it, a little later. If it was in a list,
 * the focus goes to the next row, so that nobody has to start from the top.
 */
function followRemoval(opener: Opener, page: HTMLElement): () => void {
  const list = opener.element?.closest("ul, ol");
  const buttonsOfList = () => [...(list?.querySelectorAll("button") ?? [])];
  const position = buttonsOfList().indexOf(opener.element as HTMLButtonElement);
  const changes = new MutationObserver(() => {
    if (opener.element?.isConnected) return;
    changes.disconnect();
    if (document.activeElement !== document.body && !isInert(document.activeElement)) return;
    const next = list?.isConnected && position >= 0 ? buttonsOfList()[position] : undefined;
    if (next) focusAgain(next, opener);
    else focusTitle(page);
  });
  changes.observe(page, { childList: true, subtree: true });
  const stop = () => changes.disconnect();
  // Later, nothing is focused for a moment whenever a tap or the tab key goes from one text field to another.
  for (const type of ["pointerdown", "keydown"]) addEventListener(type, stop, { once: true, capture: true });
  return stop;
}

function focusAgain(button: HTMLButtonElement, { hadRing }: Opener) {
  // Once something was typed, browsers show a focus ring, even on a button that was tapped.
  if (!hadRing) hideRing(button);
  button.focus({ preventScroll: true });
}

function hideRing({ style }: HTMLElement) {
  style.outline = "none";
  const show = () => style.removeProperty("outline");
  addEventListener("keydown", show, { once: true });
}

interface PageLayerProps {
  ref?: Ref<HTMLDivElement>;
  layer: Layer;
  /** Layers that were opened later have a higher one, and are in front. */
  depth: number;
  Screen?: ComponentType<Record<string, unknown>>;
  isCovered: boolean;
  onEntered: () => void;
}

function PageLayer({ ref, layer, depth, Screen, isCovered, onEntered }: PageLayerProps) {
  if (!Screen) throw new Error(`No screen is bound to the page "${layer.page?.name}"`);
  const { inert } = useInertProps(!layer.isOpen);
  // Memoized, so that opening or closing another layer does not render the page again.
  const screen = useMemo(
    () => <Screen {...(layer.page?.params as Record<string, unknown> | undefined)} />,
    [Screen, layer.page],
  );
  return (
    // Fills the screen, so that touches beside a page that is sliding in reach nothing below.
    <KeptLayout isAway={isCovered || !layer.isOpen} inert={inert} style={{ zIndex: depth }}>
      <div
        ref={ref}
        className="absolute inset-0 bg-page shadow-2xl ring-1 ring-line"
        style={{
          animation: layer.isOpen ? "page-in 260ms var(--ease-out-soft)" : "page-out 200ms ease-in forwards",
        }}
        onAnimationEnd={(event) => {
          if (event.target !== event.currentTarget || !layer.isOpen) return;
          focusTitle(event.currentTarget);
          onEntered();
        }}
      >
        <ErrorBoundary fallback={() => failedPage}>
          <ClosePageContext value={layer.close}>{screen}</ClosePageContext>
        </ErrorBoundary>
      </div>
    </KeptLayout>
  );
}
