import type { ReactNode } from "react";
import AddIcon from "~icons/material-symbols/add-card-outline-rounded";
import AheadIcon from "~icons/material-symbols/calendar-month-outline-rounded";
import CramIcon from "~icons/material-symbols/exercise-outline-rounded";
import StarIcon from "~icons/material-symbols/kid-star-outline";
import type { Text } from "../../../core/text/Text";
import { AppToast } from "../../../core/ui/AppToast";
import { useNavigator } from "../../../core/ui/navigator/navigatorProvider";
import { useText } from "../../../core/ui/useText";
import { Card } from "../../../core/ui/widgets/Card";
import type { ExtendedStudyConfig } from "../../schedule/scheduleCards";
import { ExtraStudySheet } from "./ExtraStudySheet";
import { texts } from "./texts";

/** Options to study more after the day's cards. `start` returns how many cards there are. */
export function useExtraStudy(start: (config: ExtendedStudyConfig) => Promise<number>) {
  const navigator = useNavigator();
  const begin = async (config: ExtendedStudyConfig) => {
    if ((await start(config)) === 0) AppToast.info(texts.noCards);
  };
  const pickDays = () =>
    navigator.showSheet((close) => (
      <ExtraStudySheet
        title={texts.pickDays}
        hint={texts.pickDaysHint}
        choices={[1, 2, 3, 7]}
        first={1}
        label={texts.withinDays}
        start={texts.startReviewAhead}
        onStart={(aheadDays) => {
          close();
          void begin({ mode: "reviewAhead", aheadDays });
        }}
      />
    ));
  const pickCount = () =>
    navigator.showSheet((close) => (
      <ExtraStudySheet
        title={texts.pickCount}
        hint={texts.pickCountHint}
        choices={[5, 10, 20, 30]}
        first={10}
        label={texts.plusCards}
        start={texts.startExtra}
        onStart={(extraNewCount) => {
          close();
          void begin({ mode: "extraNewCards", extraNewCount });
        }}
      />
    ));
  return { begin, pickDays, pickCount };
}

interface ExtraStudyProps {
  ways: ReturnType<typeof useExtraStudy>;
  /** Whether there are cards that were never studied. */
  hasNew: boolean;
}

export function ExtraStudy({ ways, hasNew }: ExtraStudyProps) {
  const say = useText();
  return (
    <section>
      <h2 className="mb-2.5 px-1 font-bold text-base">{say(texts.extraStudy)}</h2>
      <div className="grid grid-cols-2 gap-3">
        <ExtraOption
          icon={<AheadIcon />}
          title={texts.reviewAhead}
          hint={texts.reviewAheadHint}
          onTap={ways.pickDays}
        />
        {hasNew && (
          <ExtraOption
            icon={<AddIcon />}
            title={texts.extraNew}
            hint={texts.extraNewHint}
            onTap={ways.pickCount}
          />
        )}
        <ExtraOption
          icon={<CramIcon />}
          title={texts.cram}
          hint={texts.cramHint}
          onTap={() => ways.begin({ mode: "cramMode" })}
        />
        <ExtraOption
          icon={<StarIcon />}
          title={texts.missed}
          hint={texts.missedHint}
          onTap={() => ways.begin({ mode: "forgottenAndStarred" })}
        />
      </div>
    </section>
  );
}

interface ExtraOptionProps {
  icon: ReactNode;
  title: Text;
  hint: Text;
  onTap: () => void;
}

function ExtraOption({ icon, title, hint, onTap }: ExtraOptionProps) {
  const say = useText();
  return (
    <Card onClick={onTap} className="flex flex-col gap-1 odd:last:col-span-2">
      <span className="mb-1 text-2xl text-brand">{icon}</span>
      <span className="font-bold text-base">{say(title)}</span>
      <span className="text-muted text-xs">{say(hint)}</span>
    </Card>
  );
}
