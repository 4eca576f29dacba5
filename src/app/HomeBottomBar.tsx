import { type ReactNode, type Ref, useEffect, useLayoutEffect, useRef, useState } from "react";
import AddIcon from "~icons/material-symbols/add-rounded";
import CloseIcon from "~icons/material-symbols/close-rounded";
import MinusIcon from "~icons/material-symbols/remove-rounded";
import type { Text } from "../core/text/Text";
import { AppToast } from "../core/ui/AppToast";
import { bottomControls } from "../core/ui/bottomControls";
import { classes } from "../core/ui/classes";
import { useNavigator } from "../core/ui/navigator/navigatorProvider";
import { useText } from "../core/ui/useText";
import { deviceHaptics } from "../platform/Haptics";
import { boxHeight, entryAt, fanBottom, fanPosition, isInMenuZone, wordPosition } from "./fanGeometry";
import { shellTexts } from "./shellTexts";

export interface BarTab {
  icon: ReactNode;
  label: Text;
}

export interface FanMenuEntry {
  icon: ReactNode;
  label: Text;
  disabled?: boolean;
  disabledMessage?: Text;
}

interface HomeBottomBarProps {
  tabs: readonly BarTab[];
  currentIndex: number;
  onTabTap: (index: number) => void;
  entries: readonly FanMenuEntry[];
  onEntrySelected: (index: number) => void;
  /** What holding the centre button does. */
  onCentreAction?: () => void;
  gameMode: boolean;
  centreIcon?: ReactNode;
  centreColour?: string;
  /** The menu lies over the page, which is out of reach meanwhile. */
  onMenuChange: (isOpen: boolean) => void;
  /** Makes way for what a tab has put in its place. */
  isAside?: boolean;
}

/** The fan first grows, then its entries turn into view; on the way back the other way round. */
type Phase = "closed" | "growing" | "open" | "turningAway" | "shrinking";
const next: Partial<Record<Phase, { phase: Phase; afterMs: number }>> = {
  growing: { phase: "open", afterMs: 280 },
  turningAway: { phase: "shrinking", afterMs: 380 },
  shrinking: { phase: "closed", afterMs: 250 },
};

/**
 * The floating bar of the home shell: five tabs, and a centre button whose menu unfolds like a fan. It is measured in
 * pixels, so that with large text on a small phone the page keeps its room.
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
  const [selected, setSelected] = useState<number>();
  const isOpen = phase === "growing" || phase === "open";
  const isUnfolded = phase !== "closed" && phase !== "shrinking";

  useEffect(() => {
    const step = next[phase];
    if (!step) return;
    const timer = setTimeout(() => setPhase(step.phase), step.afterMs);
    return () => clearTimeout(timer);
  }, [phase]);

  useLayoutEffect(() => onMenuChange(isOpen), [isOpen, onMenuChange]);

  const close = () => {
    setSelected(undefined);
    setPhase((now) => (now === "growing" || now === "open" ? "turningAway" : now));
  };
  const select = (index: number) => {
    const entry = entries[index];
    if (!isOpen || !entry) return;
    close();
    if (entry.disabled) AppToast.info(entry.disabledMessage ?? shellTexts.notOpenYet);
    else onEntrySelected(index);
  };

  // The fan follows the finger wherever it goes: slide over it and let go on an entry.
  const latest = useRef({ close, select, selected, count: entries.length });
  latest.current = { close, select, selected, count: entries.length };
  useEffect(() => {
    if (!isOpen) return;
    const pointAt = (event: PointerEvent) => {
      const area = box.current?.getBoundingClientRect();
      return {
        x: event.clientX - (area?.left ?? 0) - (area?.width ?? 0) / 2,
        y: event.clientY - (area?.top ?? 0),
      };
    };
    const wordAt = ({ clientX, clientY }: PointerEvent) =>
      document.elementFromPoint(clientX, clientY)?.closest<HTMLElement>("[data-entry]")?.dataset.entry;
    const follow = (event: PointerEvent) => {
      const word = wordAt(event);
      setSelected(word ? Number(word) : entryAt(pointAt(event), latest.current.count, turnOf(disc.current)));
    };
    const down = (event: PointerEvent) => {
      if (isInMenuZone(pointAt(event)) || wordAt(event)) follow(event);
    };
    const up = () => {
      if (latest.current.selected !== undefined) latest.current.select(latest.current.selected);
    };
    window.addEventListener("pointerdown", down);
    window.addEventListener("pointermove", follow);
    window.addEventListener("pointerup", up);
    return () => {
      window.removeEventListener("pointerdown", down);
      window.removeEventListener("pointermove", follow);
      window.removeEventListener("pointerup", up);
    };
  }, [isOpen]);

  // The phone's back button closes the fan before it leaves the tab.
  const navigator = useNavigator();
  useEffect(
    () => (isOpen ? navigator.enterMode(() => latest.current.close()) : undefined),
    [isOpen, navigator],
  );

  return (
    <nav
      ref={box}
      aria-label={say(shellTexts.tabs)}
      inert={isAside}
      // Without `touch-none`, the browser takes a finger that slides over the menu for one that scrolls the page.
      className={classes(
        "pointer-events-none absolute bottom-[max(0.75rem,env(safe-area-inset-bottom))] left-1/2 w-[min(360px,calc(100vw-24px))] -translate-x-1/2 touch-none transition-transform duration-250 ease-out-soft",
        isAside && "translate-y-[calc(100%+2rem)]",
      )}
      style={{ height: boxHeight }}
      onKeyDown={(event) => event.key === "Escape" && close()}
    >
      <div
        aria-hidden
        // Lists fade out where they run under the bar.
        className="-inset-x-[100vw] absolute -bottom-[40px] h-[104px] bg-linear-to-t from-50% from-page to-transparent"
      />
      <div
        aria-hidden
        className="-inset-x-[100vw] absolute -bottom-[40px] h-[200vh] bg-black transition-opacity duration-250"
        // A tap beside the fan closes it, and does nothing to the page below.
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
      <button
        ref={isAside ? undefined : bottomControls}
        type="button"
        key={gameMode ? "game" : "create"}
        aria-expanded={isOpen}
        aria-label={say(
          isOpen ? shellTexts.closeMenu : gameMode ? shellTexts.openGameMenu : shellTexts.openCreateMenu,
        )}
        onPointerDown={(event) => event.stopPropagation()}
        onClick={() => (isOpen ? close() : setPhase("growing"))}
        // What a long press is to the browser.
        onContextMenu={(event) => {
          event.preventDefault();
          if (!onCentreAction || phase !== "closed") return;
          deviceHaptics.lightImpact();
          onCentreAction();
        }}
        className="pointer-events-auto absolute bottom-[44px] left-1/2 z-1 flex size-[48px] items-center justify-center rounded-full text-[26px] text-white"
        style={{
          marginLeft: -24,
          backgroundColor: centreColour,
          boxShadow: `0 4px 12px ${centreColour}66`,
          animation: gameMode ? "centre-pop 300ms" : undefined,
        }}
      >
        <span key={String(isOpen)} className="animate-[icon-in_200ms]">
          {gameMode && centreIcon ? (
            isOpen ? (
              <CloseIcon />
            ) : (
              centreIcon
            )
          ) : isOpen ? (
            <MinusIcon />
          ) : (
            <AddIcon />
          )}
        </span>
      </button>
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

/** How far something is turned right now, clockwise and in radians. */
function turnOf(element: Element | null): number {
  if (!element) return 0;
  const { a, b } = new DOMMatrix(getComputedStyle(element).transform);
  return Math.atan2(b, a);
}

interface FanMenuProps {
  /** What the entries lie on. It turns them into view. */
  disc: Ref<HTMLDivElement>;
  entries: readonly FanMenuEntry[];
  selected: number | undefined;
  isUnfolded: boolean;
  isTurnedIn: boolean;
  isOpen: boolean;
  onSelect: (index: number) => void;
}

function FanMenu({ disc, entries, selected, isUnfolded, isTurnedIn, isOpen, onSelect }: FanMenuProps) {
  const say = useText();
  return (
    <div
      aria-hidden={!isOpen}
      inert={!isOpen}
      className="absolute left-1/2 h-[90px] w-[180px]"
      style={{ bottom: fanBottom, pointerEvents: isOpen ? "auto" : "none", marginLeft: -90 }}
    >
      <div
        className="size-full origin-bottom overflow-hidden rounded-t-full bg-bar outline-hidden shadow-[0_-6px_16px_rgb(0_0_0/0.06)]"
        style={{
          opacity: isUnfolded ? 1 : 0,
          transform: `scale(${isUnfolded ? 1 : 0})`,
          transition: "transform 250ms var(--ease-out-back), opacity 250ms ease-out",
        }}
      >
        <div
          ref={disc}
          className="relative size-[180px]"
          style={{
            transform: `rotate(${isTurnedIn ? 0 : -180}deg)`,
            transition: "transform 550ms cubic-bezier(0.25, 1, 0.5, 1)",
          }}
        >
          {entries.map((entry, index) => (
            <button
              key={entry.label.en}
              type="button"
              aria-label={say(entry.label)}
              aria-disabled={entry.disabled}
              // A tap ends as a pointer release over the entry; this is the way in for keyboards and screen readers.
              onClick={(event) => event.detail === 0 && onSelect(index)}
              className={classes(
                "absolute flex size-[44px] items-center justify-center rounded-full text-[22px] transition duration-150",
                selected === index ? "scale-110 bg-accent text-white" : "text-ink",
                entry.disabled && selected !== index && "text-muted opacity-45",
              )}
              style={fanPosition(index, entries.length)}
            >
              {entry.icon}
            </button>
          ))}
        </div>
      </div>
      {entries.map((entry, index) => (
        <span
          key={entry.label.en}
          aria-hidden
          data-entry={index}
          className={classes(
            "absolute whitespace-nowrap rounded-full outline-hidden px-[0.6em] py-1 font-bold text-[min(0.75rem,8vw-15px)] shadow-lg transition duration-200",
            selected === index ? "bg-accent text-white" : "bg-bar text-ink",
          )}
          style={{
            ...wordPosition(index, entries.length),
            opacity: isTurnedIn ? 1 : 0,
            pointerEvents: isTurnedIn ? undefined : "none",
          }}
        >
          {say(entry.label)}
        </span>
      ))}
    </div>
  );
}
