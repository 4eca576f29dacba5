import BulbIcon from "~icons/material-symbols/lightbulb-outline-rounded";
import QuizIcon from "~icons/material-symbols/quiz-outline-rounded";
import PauseIcon from "~icons/material-symbols/timer-outline-rounded";
import { classes } from "../../../core/ui/classes";
import { useText } from "../../../core/ui/useText";
import { FactLine } from "../../../core/ui/widgets/FactLine";
import { keepOptionLetters } from "../../render/keepOptionLetters";
import { type ReadAloudMoment, readAloudSide } from "./readAloudSide";

interface ReadAloudCardFaceProps extends ReadAloudMoment {
  isPlaying: boolean;
}

/** The card that is read aloud. It flips when its back is read. */
export function ReadAloudCardFace({ isPlaying, ...moment }: ReadAloudCardFaceProps) {
  return (
    <div
      className={classes(
        "relative aspect-[1/1.15] w-[min(clamp(260px,100vw,320px)-48px,60dvh-8rem)] transition-transform duration-350 ease-[cubic-bezier(0.215,0.61,0.355,1)]",
        !isPlaying && "scale-96",
      )}
      style={{ perspective: "667px" }}
    >
      {[false, true].map((isBack) => (
        <Face key={String(isBack)} {...{ isPlaying, isBack, moment }} />
      ))}
    </div>
  );
}

interface FaceProps {
  isPlaying: boolean;
  isBack: boolean;
  moment: ReadAloudMoment;
}

function Face({ isPlaying, isBack, moment }: FaceProps) {
  const say = useText();
  const { isActive, isPause, label, text } = readAloudSide(moment, isBack);
  const Icon = isPause ? PauseIcon : isBack ? BulbIcon : QuizIcon;
  const shown = typeof text === "string" ? text : say(text);
  return (
    <section
      aria-hidden={!isActive}
      className={classes(
        "absolute inset-0 flex flex-col items-center gap-3 rounded-3xl border bg-linear-135 from-surface px-5.5 py-5 [backface-visibility:hidden]",
        isBack ? "border-success/25 to-success-soft" : "border-brand/25 to-brand-soft",
        isPlaying ? "shadow-[0_12px_36px_-8px_var(--brand)]" : "shadow-card",
      )}
      style={{
        transform: `rotateY(${(isBack ? 180 : 0) - (moment.readingBack ? 180 : 0)}deg)`,
        visibility: isActive ? "visible" : "hidden",
        // By then, the card stands on its edge. Without this, the hidden side would shine through.
        transition: "transform 600ms cubic-bezier(0.2, 0, 0, 1), visibility 0s 120ms",
      }}
    >
      <h2
        className={classes(
          "line-clamp-2 flex items-center gap-1 self-start rounded-full bg-surface/80 px-2.5 py-1 font-bold text-xs",
          isBack ? "text-success" : "text-brand",
        )}
      >
        <Icon className="shrink-0 text-sm" />
        <FactLine>{say(label)}</FactLine>
      </h2>
      <div className="flex min-h-0 flex-1 overflow-y-auto overscroll-y-contain [scrollbar-width:none]">
        <p
          key={shown}
          className="my-auto text-center font-semibold text-lg leading-normal transition-colors duration-260 starting:text-transparent"
        >
          {keepOptionLetters(shown)}
        </p>
      </div>
      <span
        className={classes(
          "h-[3.5px] w-10.5 shrink-0 rounded-full transition duration-300",
          isBack ? "bg-success" : "bg-brand",
          !isActive && "scale-x-67 opacity-40",
        )}
      />
    </section>
  );
}
