import { type GameMode, sharedModeRules } from "../../../core/net/contract/gameModes";
import { useAtomValue } from "../../../core/state/atom";
import { classes } from "../../../core/ui/classes";
import { blockDoubleTap } from "../../../core/ui/doubleTap";
import { useText } from "../../../core/ui/useText";
import { Spinner } from "../../../core/ui/widgets/Button";
import { Chip } from "../../../core/ui/widgets/Chip";
import { gameModeInfos } from "../gameModeInfos";
import { gamePriceProvider } from "../match/gameModeConfigs";
import { texts } from "../texts";
import { bringIntoView } from "../view/bringIntoView";
import { GamePrice } from "../view/GamePrice";
import { ModePicture } from "../view/ModePicture";

interface GameModeCardProps {
  mode: GameMode;
  isSelected: boolean;
  /** A game is being started. */
  isBusy: boolean;
  onTap: () => void;
}

/** A mode in the lobby. The first tap selects it, the second one starts a match. */
export function GameModeCard({ mode, isSelected, isBusy, onTap }: GameModeCardProps) {
  const say = useText();
  const gems = useAtomValue(gamePriceProvider(mode));
  const { name } = sharedModeRules[mode];
  const { subtitle, tag, isHot } = gameModeInfos[mode];
  return (
    <button
      type="button"
      aria-pressed={isSelected}
      onClick={({ currentTarget }) => {
        onTap();
        // The next tap costs gems.
        if (!isSelected) blockDoubleTap();
        // The selected card grows by a button, which may be below the edge of the screen.
        requestAnimationFrame(() => bringIntoView(currentTarget));
      }}
      className={classes(
        "flex min-h-33 min-w-0 scroll-mb-28 flex-col items-start rounded-2xl border p-3 text-left transition duration-200 active:scale-97",
        isSelected ? "border-brand bg-brand-soft ring-1 ring-brand" : "border-line/60 bg-surface shadow-card",
      )}
    >
      {/* With large text, the tag wraps below the picture. */}
      <span className="flex w-full flex-wrap items-start justify-between gap-1.5">
        <ModePicture mode={mode} className="text-[1.3rem]" />
        {tag && (
          <Chip tone="brand" style={isHot && { backgroundColor: "#dc2626", color: "white" }}>
            {say(tag)}
          </Chip>
        )}
      </span>
      <span className="mt-auto pt-2 font-bold text-base leading-tight">{say(name)}</span>
      <GameModeSubtitleText text={say(subtitle)} />
      {isSelected && (
        <span className="mt-2.5 flex min-h-11 w-full items-center justify-center gap-x-2.5 rounded-xl bg-brand-gradient px-2 font-extrabold text-base text-white shadow-[0_8px_18px_-8px_var(--brand)]">
          {isBusy ? <Spinner /> : say(texts.play)}
          <GamePrice gems={gems} />
        </span>
      )}
    </button>
  );
}

/** Emphasizes the part before the first `·`. */
function GameModeSubtitleText({ text }: { text: string }) {
  const [lead, ...others] = text.split(/\s*[·|]\s*/);
  return (
    <span className="mt-0.5 text-muted text-xs">
      {others.length > 0 && (
        <>
          <span className="whitespace-nowrap font-bold">{lead}</span>
          &nbsp;
          <span aria-hidden className="opacity-60">
            |
          </span>{" "}
        </>
      )}
      {others.length > 0 ? others.join(" | ") : lead}
    </span>
  );
}
