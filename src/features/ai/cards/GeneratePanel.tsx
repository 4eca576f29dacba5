import AddIcon from "~icons/material-symbols/add-rounded";
import SparkleIcon from "~icons/material-symbols/auto-awesome-rounded";
import RemoveIcon from "~icons/material-symbols/remove-rounded";
import { maxCards } from "../../../core/net/contract/ai";
import { aiPrices } from "../../../core/net/contract/prices";
import { classes } from "../../../core/ui/classes";
import { commonTexts } from "../../../core/ui/commonTexts";
import { useText } from "../../../core/ui/useText";
import { Button, Spinner } from "../../../core/ui/widgets/Button";
import { IconButton } from "../../../core/ui/widgets/IconButton";
import { PickerButton } from "../../../core/ui/widgets/PickerButton";
import { PriceTag } from "../PriceTag";
import { type CardCount, lessCards, moreCards } from "./cardCount";
import { texts } from "./texts";

interface GeneratePanelProps {
  scene: string;
  onSceneTap: () => void;
  count: CardCount;
  /** How many cards suit the length of the text. */
  fitting: number;
  onCountChanged: (count: CardCount) => void;
  /** There is text to make cards from. Until then, the buttons that add text stand out more than this one. */
  isReady: boolean;
  isRunning: boolean;
  onGenerate: () => void;
  onCancel: () => void;
}

/** Sets the kind and the number of cards, and starts making them. */
export function GeneratePanel({
  scene,
  onSceneTap,
  count,
  fitting,
  onCountChanged,
  isReady,
  isRunning,
  onGenerate,
  onCancel,
}: GeneratePanelProps) {
  const say = useText();
  const isAdaptive = count === "adaptive";
  const step = "usual:size-9 text-lg relative after:absolute after:-inset-1";
  return (
    <div className="flex flex-col gap-2.5">
      <div className="flex flex-wrap items-stretch gap-2 beside-keyboard:hidden">
        <span className="grid min-w-0 flex-[99_1_6.5rem]">
          <PickerButton icon={<SparkleIcon />} caption={say(texts.scene)} value={scene} onTap={onSceneTap} />
        </span>
        <div
          role="group"
          aria-label={say(texts.cardCount)}
          className="flex min-h-11 grow items-center justify-between rounded-2xl border border-line bg-surface px-0.5"
        >
          <IconButton
            icon={<RemoveIcon />}
            label={say(commonTexts.less)}
            className={step}
            onClick={() => onCountChanged(lessCards(count, fitting))}
          />
          <button
            type="button"
            aria-pressed={isAdaptive}
            onClick={() => onCountChanged(isAdaptive ? fitting : "adaptive")}
            className={classes(
              "min-h-11 min-w-13 text-center font-bold text-sm tabular-nums",
              isAdaptive && "text-brand",
            )}
          >
            {say(isAdaptive ? texts.adaptive : texts.count(count))}
          </button>
          <IconButton
            icon={<AddIcon />}
            label={say(commonTexts.more)}
            className={step}
            disabled={!isAdaptive && count >= maxCards}
            onClick={() => onCountChanged(moreCards(count, fitting))}
          />
        </div>
      </div>
      {isRunning ? (
        <div className="flex min-h-12 items-center gap-2.5 rounded-2xl bg-brand-soft pl-4 text-brand">
          <Spinner />
          <span role="status" className="flex-1 py-1 font-semibold text-sm">
            {say(texts.generating)}
          </span>
          <Button kind="quiet" className="px-3 text-brand" onClick={onCancel}>
            {say(commonTexts.cancel)}
          </Button>
        </div>
      ) : (
        <Button
          kind={isReady ? "primary" : "secondary"}
          wide
          icon={<SparkleIcon className="text-lg" />}
          className="min-h-12"
          onClick={onGenerate}
        >
          {say(texts.generate)}
          <PriceTag gems={aiPrices.cards} />
        </Button>
      )}
    </div>
  );
}
