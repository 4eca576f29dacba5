import { type ReactNode, type Ref, useEffect, useLayoutEffect, useRef, useState } from "react";
import AddIcon from "~icons/material-symbols/add-rounded";
import CloseIcon from "~icons/material-symbols/close-rounded";
import MinusIcon from "~icons/material-symbols/remove-rounded";
import type { Text } from "../core/text/Text";
import { AppToast } from "../core/ui/AppToast";
import { bottomControls } from "../core/ui/bottomControls";
import { classes } from "../core/ui/classes";
import { useBackHandler } from "../core/ui/navigator/useBackHandler";
import { preventFlings } from "../core/ui/preventFlings";
import { useText } from "../core/ui/useText";
import { deviceHaptics } from "../platform/Haptics";
import { FanMenu, type FanMenuEntry } from "./FanMenu";
import { boxHeight } from "./fanGeometry";
import { shellTexts } from "./shellTexts";
import { useFanFinger } from "./useFanFinger";

export interface BarTab {
  icon: ReactNode;
  label: Text;
}

interface HomeBottomBarProps {
  tabs: readonly BarTab[];
  currentIndex: number;
  onTabTap: (index: number) => void;
  entries: readonly FanMenuEntry[];
  onEntrySelected: (index: number) => void;
  /** Called on a long press of the centre button. */
  onCentreAction?: () => void;
  gameMode: boolean;
  centreIcon?: ReactNode;
  centreColour?: string;
  /** Called when the menu opens or closes. The page behind an open menu must be inert. */
  onMenuChange: (isOpen: boolean) => void;
  /** Moves the bar out of sight, because a tab shows its own controls in its place. */
  isAside?: boolean;
}

/** The fan first grows, then its entries rotate into view. It closes in the opposite order. */
type Phase = "closed" | "growing" | "open" | "turningAway" | "shrinking";
const next: Partial<Record<Phase, { phase: Phase; afterMs: number }>> = {
  growing: { phase: "open", afterMs: 280 },
  turningAway: { phase: "shrinking", afterMs: 380 },
  shrinking: { phase: "closed", afterMs: 250 },
};

/**
 * The floating bar of the home shell: five tabs, and a centre button that opens the fan menu. Its size is in
 * pixels, or large text on a small phone would make it cover the page.
 */
export function HomeBottomBar({
  tabs,
  currentIndex,
  onTabTap,
  entries,
  onEntrySelected,
  onCentreAction,
  gameMode,
  centreIcon,
  centreColour = "#ff3366",
  onMenuChange,
  isAside = false,
}: HomeBottomBarProps) {
  const say = useText();
  const box = useRef<HTMLDivElement>(null);
  const disc = useRef<HTMLDivElement>(null);
  const [phase, setPhase] = useState<Phase>("closed");
  const isOpen = phase === "growing" || phase === "open";
  const isUnfolded = phase !== "closed" && phase !== "shrinking";

  useEffect(() => {
    const step = next[phase];
    if (!step) return;
    const timer = setTimeout(() => setPhase(step.phase), step.afterMs);
    return () => clearTimeout(timer);
  }, [phase]);
  // A page that an entry opens hides the bar, which ends the timer. The menu would still be closing on return.
  useEffect(() => () => setPhase("closed"), []);

  useLayoutEffect(() => onMenuChange(isOpen), [isOpen, onMenuChange]);

  const close = () => {
    // The closed menu's entries lose the focus, and so would a dialog that one has opened.
    if (disc.current?.contains(document.activeElement))
      box.current?.querySelector<HTMLElement>("[aria-expanded]")?.focus();
    setPhase((now) => (now === "growing" || now === "open" ? "turningAway" : now));
  };
  const select = (index: number) => {
    const entry = entries[index];
    if (!isOpen || !entry) return;
    close();
    if (entry.disabled) AppToast.info(entry.disabledMessage ?? shellTexts.notOpenYet);
    else onEntrySelected(index);
  };
  const selected = useFanFinger({ isOpen, box, disc, count: entries.length, onSelect: select });

  useEffect(() => preventFlings(box.current), []);

  // The phone's back button closes the fan before it leaves the tab.
  useBackHandler(isOpen, close);

  return (
    <nav
      ref={box}
      aria-label={say(shellTexts.tabs)}
      inert={isAside}
      // Without `touch-none`, the browser scrolls the page when a finger slides over the menu.
      className={classes(
        "pointer-events-none absolute bottom-[max(0.75rem,env(safe-area-inset-bottom))] left-1/2 w-[min(360px,calc(100vw-24px))] -translate-x-1/2 touch-none transition-transform duration-250 ease-out-soft",
        isAside && "translate-y-[calc(100%+2rem)]",
      )}
      style={{ height: boxHeight }}
      onKeyDown={({ key }) => key === "Escape" && close()}
    >
      <div
        aria-hidden
        // Lists fade out where they run under the bar.
        className="-inset-x-[100vw] absolute -bottom-[40px] h-[104px] bg-linear-to-t from-50% from-page to-transparent"
      />
      <div
        aria-hidden
        className="-inset-x-[100vw] absolute -bottom-[40px] h-[200vh] bg-black transition-opacity duration-250"
        // A tap beside the menu closes it, and does not reach the page below.
        onClick={close}
        style={{ opacity: isUnfolded ? 0.35 : 0, pointerEvents: isOpen ? "auto" : "none" }}
      />
      <div className="pointer-events-auto absolute inset-x-0 bottom-0 z-1 flex h-[48px] items-center rounded-[20px] bg-bar outline-hidden px-[4px] shadow-[0_10px_30px_rgb(0_0_0/0.1)]">
        {tabs.map((tab, index) => (
          <TabButton
            key={tab.label.en}
            tab={tab}
            isSelected={index === currentIndex}
            onTap={() => {
              close();
              onTabTap(index);
            }}
          />
        ))}
      </div>
      <CentreButton
        key={gameMode ? "game" : "create"}
        ref={isAside ? undefined : bottomControls}
        isOpen={isOpen}
        isGame={gameMode}
        icon={centreIcon}
        colour={centreColour}
        onTap={() => (isOpen ? close() : setPhase("growing"))}
        onHold={phase === "closed" ? onCentreAction : undefined}
      />
      <FanMenu
        disc={disc}
        entries={entries}
        selected={selected}
        isUnfolded={isUnfolded}
        isTurnedIn={phase === "open"}
        isOpen={isOpen}
        onSelect={select}
      />
    </nav>
  );
}

function TabButton({ tab, isSelected, onTap }: { tab: BarTab; isSelected: boolean; onTap: () => void }) {
  const say = useText();
  return (
    <button
      type="button"
      aria-label={say(tab.label)}
      aria-current={isSelected ? "page" : undefined}
      onClick={onTap}
      className={classes(
        "flex h-[48px] min-w-[48px] flex-1 flex-col items-center justify-center transition-colors",
        isSelected ? "text-accent" : "text-[#94a3b8]",
      )}
    >
      <span className="text-[23px]">{tab.icon}</span>
      <span className={classes("text-[11px] leading-[13px]", isSelected ? "font-bold" : "text-muted")}>
        {say(tab.label)}
      </span>
    </button>
  );
}

interface CentreButtonProps {
  ref?: Ref<HTMLButtonElement>;
  /** Whether the menu is open. */
  isOpen: boolean;
  isGame: boolean;
  icon?: ReactNode;
  colour: string;
  onTap: () => void;
  onHold?: () => void;
}

function CentreButton({ ref, isOpen, isGame, icon, colour, onTap, onHold }: CentreButtonProps) {
  const say = useText();
  return (
    <button
      ref={ref}
      type="button"
      aria-expanded={isOpen}
      aria-label={say(
        isOpen ? shellTexts.closeMenu : isGame ? shellTexts.openGameMenu : shellTexts.openCreateMenu,
      )}
      onPointerDown={(event) => event.stopPropagation()}
      onClick={onTap}
      // Browsers report a long press as `contextmenu`.
      onContextMenu={(event) => {
        event.preventDefault();
        if (!onHold) return;
        deviceHaptics.lightImpact();
        onHold();
      }}
      className="pointer-events-auto absolute bottom-[44px] left-1/2 z-1 flex size-[48px] items-center justify-center rounded-full text-[26px] text-white"
      style={{
        marginLeft: -24,
        backgroundColor: colour,
        boxShadow: `0 4px 12px ${colour}66`,
        animation: isGame ? "centre-pop 300ms" : undefined,
      }}
    >
      <span key={String(isOpen)} className="animate-[icon-in_200ms]">
        {isOpen ? icon ? <CloseIcon /> : <MinusIcon /> : (icon ?? <AddIcon />)}
      </span>
    </button>
  );
}
