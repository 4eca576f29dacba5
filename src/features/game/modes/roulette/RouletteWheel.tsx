import type { CSSProperties } from "react";
import HourglassIcon from "~icons/material-symbols/hourglass-top-rounded";
import { classes } from "../../../../core/ui/classes";
import { useText } from "../../../../core/ui/useText";
import { texts } from "../../texts";
import type { Wheel } from "./RouletteModeController";
import "./wheel.css";
import { spinMs, turnsTo, wheelFields } from "./wheelTurn";

interface RouletteWheelProps {
  wheel: Wheel;
  onSpin: () => void;
}

/** Drawn once and then only rotated, which is fast on slow phones, too. */
export function RouletteWheel({ wheel, onSpin }: RouletteWheelProps) {
  const say = useText();
  const { landing, isMySpin, isSpinning, secondsLeft } = wheel;
  const mayTurn = isMySpin && !isSpinning;
  return (
    <div className="relative aspect-square w-[min(19rem,84vw,52cqh)] shrink-0">
      <div
        className={classes("wheel size-full", isSpinning && "wheel-spinning")}
        style={
          { "--turn": `${isSpinning ? turnsTo(landing) : 0}turn`, "--spin": `${spinMs}ms` } as CSSProperties
        }
      >
        <WheelFace labels={[say(texts.you), say(texts.rival)]} />
      </div>
      <Pointer />
      <button
        type="button"
        disabled={!mayTurn}
        onClick={onSpin}
        className={classes(
          "absolute inset-[32%] flex flex-col items-center justify-center rounded-full border-4 border-surface bg-surface text-center font-extrabold text-sm leading-tight shadow-[0_4px_16px_rgb(0_0_0/0.25)] transition active:scale-94",
          mayTurn && "wheel-ready text-(--mine)",
        )}
      >
        {isSpinning ? (
          <span>{say(texts.spinning)}</span>
        ) : (
          <>
            {!isMySpin && <HourglassIcon className="mb-0.5 text-lg text-muted" />}
            <span className="text-balance px-1">{say(isMySpin ? texts.tapToSpin : texts.theySpin)}</span>
            <span role="timer" className="font-bold text-muted text-xs tabular-nums">
              {say(texts.secondsShort(secondsLeft))}
            </span>
          </>
        )}
      </button>
    </div>
  );
}

const size = 300;
const middle = size / 2;
const rim = 9;

/** The point at a share of the circle, clockwise from the top. */
function pointAt(share: number, radius: number) {
  const angle = 2 * Math.PI * share - Math.PI / 2;
  return [middle + radius * Math.cos(angle), middle + radius * Math.sin(angle)] as const;
}

function WheelFace({ labels }: { labels: readonly [mine: string, theirs: string] }) {
  const radius = middle - rim;
  return (
    <svg aria-hidden viewBox={`0 0 ${size} ${size}`} className="size-full">
      <circle cx={middle} cy={middle} r={middle} className="fill-(--wheel-rim)" />
      {Array.from({ length: wheelFields }, (_, index) => {
        const [from, centre, to] = [index, index + 0.5, index + 1].map((field) => field / wheelFields) as [
          number,
          number,
          number,
        ];
        const [startX, startY] = pointAt(from, radius);
        const [endX, endY] = pointAt(to, radius);
        const [textX, textY] = pointAt(centre, radius * 0.74);
        const [studX, studY] = pointAt(from, middle - rim / 2);
        const isMine = index % 2 === 0;
        return (
          <g key={index}>
            <path
              d={`M${middle} ${middle}L${startX} ${startY}A${radius} ${radius} 0 0 1 ${endX} ${endY}Z`}
              className={classes(
                "stroke-2 stroke-white/70",
                isMine ? "fill-(--wheel-mine)" : "fill-(--wheel-theirs)",
              )}
            />
            <text
              x={textX}
              y={textY}
              transform={`rotate(${centre * 360} ${textX} ${textY})`}
              textAnchor="middle"
              dominantBaseline="central"
              className="fill-white font-extrabold text-lg"
            >
              {labels[isMine ? 0 : 1]}
            </text>
            <circle cx={studX} cy={studY} r={2.5} className="fill-white/85" />
          </g>
        );
      })}
    </svg>
  );
}

function Pointer() {
  return (
    <svg
      aria-hidden
      viewBox="0 0 26 30"
      className="absolute -top-3 left-1/2 w-8 -translate-x-1/2 drop-shadow-[0_2px_3px_rgb(0_0_0/0.4)]"
    >
      <path
        d="M13 28L2 7a4 4 0 0 1 4-6h14a4 4 0 0 1 4 6Z"
        className="fill-amber stroke-2 stroke-white [stroke-linejoin:round]"
      />
    </svg>
  );
}
