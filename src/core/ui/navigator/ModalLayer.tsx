import { Dialog } from "@base-ui/react/dialog";
import { Drawer } from "@base-ui/react/drawer";
import { useEffect, useId, useRef, useState } from "react";
import { isOnCover } from "../doubleTap";
import { inertProps } from "../inertProps";
import { LayerTitleId } from "../widgets/LayerTitle";
import type { Layer } from "./Navigator";
import { ClosePageContext } from "./useClosePage";

interface ModalLayerProps {
  layer: Layer;
  depth: number;
  container: HTMLElement | null;
  /** Called after a tap outside or a swipe. Like the back button, it may ask first. */
  onDismiss: () => void;
}

/** A modal dialog or sheet. */
export function ModalLayer({ layer, depth, container, onDismiss }: ModalLayerProps) {
  // Opened one frame later, so that the opening animation runs.
  const [hasStarted, setStarted] = useState(false);
  const popup = useRef<HTMLDivElement>(null);
  useEffect(() => setStarted(true), []);
  const root = {
    open: hasStarted && layer.isOpen,
    onOpenChange: (isOpen: boolean, { reason, event }: { reason: string; event: Event }) => {
      if (!isOpen && !(reason === "outside-press" && isOnCover(event))) onDismiss();
    },
  };
  const inert = inertProps(!layer.isOpen);
  const titleId = useId();
  const content = (
    <LayerTitleId value={titleId}>
      <ClosePageContext value={layer.close}>{layer.render?.()}</ClosePageContext>
    </LayerTitleId>
  );
  const backdrop =
    "fixed inset-0 bg-veil transition-opacity duration-250 data-starting-style:opacity-0 data-ending-style:opacity-0";
  if (layer.kind === "dialog") {
    return (
      <Dialog.Root {...root} disablePointerDismissal={layer.isFirm}>
        <Dialog.Portal container={container}>
          <Dialog.Backdrop {...inert} className={backdrop} style={{ zIndex: depth }} />
          <Dialog.Popup
            {...inert}
            ref={popup}
            aria-labelledby={titleId}
            // Without a text field, the popup gets the focus: a button might scroll past the text.
            initialFocus={() => !!popup.current?.querySelector("input, textarea") || popup.current}
            style={{ zIndex: depth }}
            className="fixed top-1/2 left-1/2 max-h-[85dvh] w-[min(calc(100vw-2.5rem),26rem)] -translate-1/2 overflow-y-auto rounded-3xl bg-surface p-5 shadow-2xl outline-hidden transition duration-200 ease-out-soft data-starting-style:scale-95 data-ending-style:scale-95 data-starting-style:opacity-0 data-ending-style:opacity-0"
          >
            {content}
          </Dialog.Popup>
        </Dialog.Portal>
      </Dialog.Root>
    );
  }
  return (
    <Drawer.Root {...root}>
      <Drawer.Portal container={container}>
        <Drawer.Backdrop {...inert} className={backdrop} style={{ zIndex: depth }} />
        <Drawer.Viewport
          {...inert}
          style={{ zIndex: depth }}
          className="fixed inset-0 flex items-end justify-center"
        >
          <Drawer.Popup
            aria-labelledby={titleId}
            className="max-h-[90dvh] w-full max-w-xl touch-auto overflow-y-auto overscroll-y-contain rounded-t-3xl bg-surface pb-[env(safe-area-inset-bottom)] shadow-2xl outline-hidden transition-transform duration-300 ease-out-soft [transform:translateY(var(--drawer-swipe-movement-y))] data-starting-style:[transform:translateY(100%)] data-ending-style:[transform:translateY(100%)] data-swiping:select-none"
          >
            <Drawer.Content>
              <div aria-hidden className="mx-auto mt-2.5 h-1 w-9 rounded-full bg-line" />
              {content}
            </Drawer.Content>
          </Drawer.Popup>
        </Drawer.Viewport>
      </Drawer.Portal>
    </Drawer.Root>
  );
}
