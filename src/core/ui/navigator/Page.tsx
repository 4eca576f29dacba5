import { type ReactNode, type Ref, useLayoutEffect } from "react";
import BackIcon from "~icons/material-symbols/arrow-back-rounded";
import { bottomControls } from "../bottomControls";
import { classes } from "../classes";
import { commonTexts } from "../commonTexts";
import { blockDoubleTap } from "../doubleTap";
import { useText } from "../useText";
import { IconButton } from "../widgets/IconButton";
import { PullToRefresh } from "../widgets/PullToRefresh";
import { takeLostFocus } from "./focusTitle";
import { useNavigator } from "./navigatorProvider";

interface PageProps {
  title?: ReactNode;
  /** Buttons to the right of the title. */
  actions?: ReactNode;
  /** Does not scroll with the content: a search field, tabs. */
  subheader?: ReactNode;
  /** Stays at the bottom: the page's main button. */
  footer?: ReactNode;
  /** Whether the content fills the available height, and scrolls only if it needs more. */
  isFilled?: boolean;
  /** The current tab of the page. A change scrolls to the top. */
  view?: string;
  /** The element that scrolls. */
  scrollRef?: Ref<HTMLDivElement>;
  /** Called when the learner pulls the content down. */
  onRefresh?: () => Promise<unknown>;
  children: ReactNode;
}

/** The layout of every page above the home shell: back button, title, content. */
export function Page({
  title,
  actions,
  subheader,
  footer,
  isFilled,
  view,
  scrollRef,
  onRefresh,
  children,
}: PageProps) {
  const say = useText();
  const navigator = useNavigator();
  // biome-ignore lint/correctness/useExhaustiveDependencies: a button may change the view, such as "Submit"
  useLayoutEffect(blockDoubleTap, [view]);
  const content = (
    <div className={classes("mx-auto w-full max-w-3xl px-4 pt-2", isFilled ? "h-full pb-3" : "pb-8")}>
      {children}
    </div>
  );
  return (
    <div className="flex h-full flex-col bg-page pt-[env(safe-area-inset-top)]">
      <header className="shrink-0 px-2">
        <div className="mx-auto flex min-h-13 w-full max-w-3xl items-center gap-1">
          <IconButton icon={<BackIcon />} label={say(commonTexts.back)} onClick={() => navigator.back()} />
          {title ? (
            // For pages whose code or title loads after they have slid in.
            <h1 ref={takeLostFocus} className="line-clamp-2 min-w-0 flex-1 font-bold text-lg leading-tight">
              {title}
            </h1>
          ) : (
            <span className="flex-1" />
          )}
          {actions}
        </div>
        {subheader && <div className="mx-auto w-full max-w-3xl px-2 pb-2">{subheader}</div>}
      </header>
      {onRefresh ? (
        <main key={view} className="min-h-0 flex-1">
          <PullToRefresh onRefresh={onRefresh}>{content}</PullToRefresh>
        </main>
      ) : (
        <main key={view} ref={scrollRef} className="min-h-0 flex-1 overflow-y-auto overscroll-y-contain">
          {content}
        </main>
      )}
      {footer && (
        <footer
          ref={bottomControls}
          className="shrink-0 px-4 pt-2 pb-[max(1rem,env(safe-area-inset-bottom))]"
        >
          <div className="mx-auto w-full max-w-3xl">{footer}</div>
        </footer>
      )}
    </div>
  );
}
