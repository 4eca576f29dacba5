import GemIcon from "~icons/material-symbols/diamond-rounded";
import PlayIcon from "~icons/material-symbols/play-arrow-rounded";
import { useAtomValue } from "../../../core/state/atom";
import { classes } from "../../../core/ui/classes";
import { useText } from "../../../core/ui/useText";
import { Spinner } from "../../../core/ui/widgets/Button";
import { Chip } from "../../../core/ui/widgets/Chip";
import type { GameModeInfo } from "../gameModeInfos";
import { gameModeConfigProvider, playOf } from "../match/gameModeConfigs";
import { texts } from "../texts";
import { ModePicture } from "../view/ModePicture";

interface GameModeCardProps {
  mode: GameModeInfo;
  isSelected: boolean;
  /** A game is being started. */
  isBusy: boolean;
  onTap: () => void;
}

/** One mode of the lobby. The first tap selects it, the next one plays. */
export function GameModeCard({ mode, isSelected, isBusy, onTap }: GameModeCardProps) {
  const say = useText();
  const { gems } = playOf(useAtomValue(gameModeConfigProvider(mode.code)));
  return (
    <button
      type="button"
      aria-pressed={isSelected}
      aria-label={isSelected ? say(texts.playFor(mode.name, gems)) : say(mode.name)}
      onClick={onTap}
      className={classes(
        "@container relative flex min-h-33 min-w-0 flex-col items-start rounded-2xl border p-3 text-left transition duration-200 active:scale-97",
        isSelected
          ? "border-brand bg-brand-soft shadow-[0_10px_24px_-12px_var(--brand)] ring-1 ring-brand"
          : "border-line/60 bg-surface shadow-card",
      )}
    >
      {/* With large text, the price needs its place. */}
      <ModePicture
        mode={mode.code}
        className={classes("text-[1.3rem]", isSelected && "@max-[6rem]:invisible")}
      />
      {mode.tag && !isSelected && (
        <span className="absolute top-3 right-3 max-w-1/2">
          <Chip tone="brand" style={mode.isHot && { backgroundColor: "#dc2626", color: "white" }}>
            {say(mode.tag)}
          </Chip>
        </span>
      )}
      {isSelected && (
        <span className="absolute top-3 right-3 flex h-7 items-center gap-0.5 whitespace-nowrap rounded-full bg-brand pr-2.5 pl-1.5 font-extrabold text-on-brand text-xs">
          {isBusy ? <Spinner /> : <PlayIcon className="text-lg" />}
          <span className="@max-[9rem]:hidden">{say(texts.play)}</span>
          <span className="@max-[9rem]:ml-0 ml-1 flex items-center tabular-nums">
            <GemIcon className="text-sm" />
            {gems}
          </span>
        </span>
      )}
      <span className="mt-auto pt-2 font-bold text-base leading-tight">{say(mode.name)}</span>
      <GameModeSubtitleText text={say(mode.subtitle)} />
    </button>
  );
}

/** What stands before the first point is the more important. */
function GameModeSubtitleText({ text }: { text: string }) {
  const [lead, ...others] = text.split(/\s*[·|]\s*/);
  return (
    <span className="mt-0.5 line-clamp-2 text-muted text-xs">
      {others.length > 0 && (
        <>
          <span className="font-bold">{lead}</span>
          <span className="mx-1 opacity-60">|</span>
        </>
      )}
      {others.length > 0 ? others.join(" | ") : lead}
    </span>
  );
}
