import type { ReactNode, Ref } from "react";
import type { Text } from "../core/text/Text";
import { classes } from "../core/ui/classes";
import { useText } from "../core/ui/useText";
import { fanBottom, fanPosition, wordPosition } from "./fanGeometry";

export interface FanMenuEntry {
  icon: ReactNode;
  label: Text;
  disabled?: boolean;
  disabledMessage?: Text;
}

interface FanMenuProps {
  /** The rotating disc under the entries. */
  disc: Ref<HTMLDivElement>;
  entries: readonly FanMenuEntry[];
  selected: number | undefined;
  isUnfolded: boolean;
  isTurnedIn: boolean;
  isOpen: boolean;
  onSelect: (index: number) => void;
}

/** The entries of the fan menu on a disc that rotates into view, with their labels around it. */
export function FanMenu({ disc, entries, selected, isUnfolded, isTurnedIn, isOpen, onSelect }: FanMenuProps) {
  const say = useText();
  return (
    <div
      aria-hidden={!isOpen}
      inert={!isOpen}
      className="absolute left-1/2 h-[90px] w-[180px]"
      style={{ bottom: fanBottom, pointerEvents: isOpen ? "auto" : "none", marginLeft: -90 }}
    >
      <div
        className="size-full origin-bottom overflow-clip rounded-t-full bg-bar outline-hidden shadow-[0_-6px_16px_rgb(0_0_0/0.06)]"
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
              // Only for keyboards and screen readers: `useFanFinger` handles pointers.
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
