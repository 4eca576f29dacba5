import { aiDifficulties } from "../../../core/net/contract/game";
import { sharedModeRules } from "../../../core/net/contract/gameModes";
import { useAtom, useAtomValue } from "../../../core/state/atom";
import { classes } from "../../../core/ui/classes";
import { useText } from "../../../core/ui/useText";
import { SegmentedSwitch } from "../../../core/ui/widgets/SegmentedSwitch";
import { Sheet } from "../../../core/ui/widgets/Sheet";
import { gameModeInfos } from "../gameModeInfos";
import { GameAudioSection } from "../sound/GameAudioSection";
import { texts } from "../texts";
import { ModePicture } from "../view/ModePicture";
import { SwitchRow } from "../view/SwitchRow";
import { matchSettings, selectedGameModeProvider } from "./matchSettings";

/** Settings for the next matches, and the rules of the selected mode. */
export function GameRulesSheet() {
  const say = useText();
  const [{ aiMode, aiDifficulty, syncFsrs }, change] = useAtom(matchSettings);
  const settings = { aiMode, aiDifficulty, syncFsrs };
  return (
    <Sheet title={say(texts.rulesAndSettings)}>
      <div className="flex flex-col gap-4">
        <SegmentedSwitch
          label={say(texts.opponent)}
          options={[
            { value: "ai", label: say(texts.playAi) },
            { value: "people", label: say(texts.playPeople) },
          ]}
          value={aiMode ? "ai" : "people"}
          onChange={(value) => change({ ...settings, aiMode: value === "ai" })}
        />
        <div
          inert={!aiMode}
          className={classes(
            "flex flex-col gap-1.5 transition-opacity duration-180",
            !aiMode && "opacity-35",
          )}
        >
          <span className="px-1 font-bold text-muted text-sm">{say(texts.difficulty)}</span>
          <SegmentedSwitch
            label={say(texts.difficulty)}
            options={aiDifficulties.map((value) => ({ value, label: say(texts[value]) }))}
            value={aiDifficulty}
            onChange={(value) => change({ ...settings, aiDifficulty: value })}
          />
        </div>
        <GameAudioSection />
        <SwitchRow
          title={texts.syncSchedule}
          detail={texts.syncScheduleDetail}
          checked={syncFsrs}
          onChange={(checked) => change({ ...settings, syncFsrs: checked })}
        />
        <ModeRules />
      </div>
    </Sheet>
  );
}

function ModeRules() {
  const say = useText();
  const mode = useAtomValue(selectedGameModeProvider);
  const { summary, rules } = gameModeInfos[mode];
  return (
    <section className="rounded-2xl bg-raised p-4">
      <h3 className="flex items-center gap-2.5 font-bold text-base">
        <ModePicture mode={mode} />
        {say(sharedModeRules[mode].name)}
      </h3>
      <p className="mt-2.5 text-sm">{say(summary)}</p>
      <ol className="mt-2 flex list-decimal flex-col gap-1.5 pl-5 text-muted text-sm">
        {rules.map((rule) => (
          <li key={rule.en}>{say(rule)}</li>
        ))}
      </ol>
    </section>
  );
}
