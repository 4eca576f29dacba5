import { useState } from "react";
import BoltIcon from "~icons/material-symbols/bolt-rounded";
import { aiPrices } from "../../../core/net/contract/prices";
import type { Navigator } from "../../../core/ui/navigator/Navigator";
import { useText } from "../../../core/ui/useText";
import { Button } from "../../../core/ui/widgets/Button";
import { SegmentedSwitch } from "../../../core/ui/widgets/SegmentedSwitch";
import { Sheet } from "../../../core/ui/widgets/Sheet";
import { PriceTag } from "../PriceTag";
import { texts } from "./texts";

const counts = [3, 5, 8, 10];

/** Asks how many cards to add. Returns `undefined` if the learner cancels. */
export const showMoreCardsSheet = (navigator: Navigator) =>
  navigator.showSheet<number>((close) => <MoreCardsSheet onConfirm={close} />);

function MoreCardsSheet({ onConfirm }: { onConfirm: (count: number) => void }) {
  const say = useText();
  const [count, setCount] = useState(5);
  return (
    <Sheet
      title={say(texts.moreTitle)}
      footer={
        <Button wide icon={<BoltIcon className="text-lg" />} onClick={() => onConfirm(count)}>
          {say(texts.confirmMore(count))}
          <PriceTag gems={aiPrices.cards} />
        </Button>
      }
    >
      <p className="mb-4 px-1 text-muted text-sm">{say(texts.moreBody)}</p>
      <p aria-hidden className="mb-1.5 px-1 font-bold text-muted text-sm">
        {say(texts.moreCount)}
      </p>
      <SegmentedSwitch
        label={say(texts.moreCount)}
        value={count}
        onChange={setCount}
        options={counts.map((value) => ({ value, label: say(texts.plus(value)) }))}
      />
    </Sheet>
  );
}
