import CloseIcon from "~icons/material-symbols/close-rounded";
import SwipeIcon from "~icons/material-symbols/swipe-right-alt-rounded";
import { useAtom } from "../../../core/state/atom";
import { classes } from "../../../core/ui/classes";
import { useNavigator } from "../../../core/ui/navigator/navigatorProvider";
import { useText } from "../../../core/ui/useText";
import { IconButton } from "../../../core/ui/widgets/IconButton";
import { guideOffered } from "../guideOffered";
import { studyQuickGuidePage } from "../pages";
import { texts } from "./texts";

/** Explains swiping, until the learner has opened the guide, swiped a card or closed this hint. */
export function GuideOffer({ isDue }: { isDue: boolean }) {
  const say = useText();
  const navigator = useNavigator();
  const [isDone, setDone] = useAtom(guideOffered);
  const isShown = isDue && !isDone;
  const open = () => {
    setDone(true);
    void navigator.push(studyQuickGuidePage);
  };
  return (
    <aside
      inert={!isShown}
      className={classes(
        // Collapses with an animation, or the card below would jump. Hidden if there is no room for it.
        "grid shrink-0 transition-all duration-300 [@container(max-height:20rem)]:hidden",
        isShown ? "grid-rows-[1fr]" : "-mb-2 grid-rows-[0fr] opacity-0",
      )}
    >
      <div className="flex min-h-0 items-center overflow-hidden rounded-2xl bg-brand-soft text-brand text-sm">
        <button
          type="button"
          onClick={open}
          className="flex min-h-11 flex-1 items-center gap-2 px-3 py-1.5 text-left font-semibold leading-snug"
        >
          <SwipeIcon className="shrink-0 text-xl" />
          {say(texts.howItWorks)}
        </button>
        <IconButton
          icon={<CloseIcon />}
          label={say(texts.hideGuide)}
          onClick={() => setDone(true)}
          className="text-lg"
        />
      </div>
    </aside>
  );
}
