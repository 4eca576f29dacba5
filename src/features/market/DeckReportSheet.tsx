import { RadioGroup } from "@base-ui/react/radio-group";
import { useState } from "react";
import { apiClientProvider } from "../../core/net/apiClientProvider";
import { reportDeck, reportReasons } from "../../core/net/contract/market";
import { useAtomValue } from "../../core/state/atom";
import { useSending } from "../../core/ui/useSending";
import { useText } from "../../core/ui/useText";
import { Button } from "../../core/ui/widgets/Button";
import { RadioButton } from "../../core/ui/widgets/RadioButton";
import { Sheet } from "../../core/ui/widgets/Sheet";
import { TextField } from "../../core/ui/widgets/TextField";
import type { MarketDeck } from "./MarketDeck";
import { reportReasonDetails, reportReasonLabels } from "./reportLabels";
import { texts } from "./texts";

/** Reports a deck that breaks the rules of the market. */
export function DeckReportSheet({ deck, onDone }: { deck: MarketDeck; onDone: () => void }) {
  const say = useText();
  const client = useAtomValue(apiClientProvider);
  const [reason, setReason] = useState<(typeof reportReasons)[number]>("copyright");
  const [description, setDescription] = useState("");
  const { isBusy, send } = useSending();

  async function submit() {
    const text = description.trim();
    const report = {
      deck_id: deck.id,
      reason_type: reason,
      ...(text && { description: text }),
    };
    if (await send(() => client.call(reportDeck, report), { done: texts.reported })) onDone();
  }

  return (
    <Sheet
      title={say(texts.reportDeck)}
      footer={
        <Button wide busy={isBusy} onClick={submit}>
          {say(texts.submitReport)}
        </Button>
      }
    >
      <p className="-mt-1 mb-3 px-1 text-muted text-sm">{deck.name}</p>
      <p aria-hidden className="mb-1.5 px-1 font-bold text-muted text-sm">
        {say(texts.violation)}
      </p>
      <RadioGroup
        aria-label={say(texts.violation)}
        value={reason}
        onValueChange={setReason}
        className="flex flex-col gap-2"
      >
        {reportReasons.map((code) => (
          <RadioButton
            key={code}
            value={code}
            className="rounded-2xl border border-line px-4 py-2.5 text-left transition-colors data-checked:border-brand data-checked:bg-brand-soft"
          >
            <span className="block font-semibold text-sm">{say(reportReasonLabels[code])}</span>
            <span className="block text-muted text-xs">{say(reportReasonDetails[code])}</span>
          </RadioButton>
        ))}
      </RadioGroup>
      <div className="mt-4">
        <TextField
          label={say(texts.description)}
          multiline
          rows={3}
          maxLength={400}
          value={description}
          onChange={setDescription}
          placeholder={say(texts.descriptionHint)}
        />
      </div>
    </Sheet>
  );
}
