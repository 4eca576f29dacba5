import SparkleIcon from "~icons/material-symbols/auto-awesome-rounded";
import SettingsIcon from "~icons/material-symbols/settings-outline-rounded";
import type { DeckId } from "../../../core/db/ids";
import { hasAiProvider } from "../../../core/net/hasAiProvider";
import { useAtomValue } from "../../../core/state/atom";
import type { Navigator } from "../../../core/ui/navigator/Navigator";
import { useText } from "../../../core/ui/useText";
import { Row } from "../../../core/ui/widgets/Row";
import { Sheet } from "../../../core/ui/widgets/Sheet";
import { templateBeautifyPage } from "../../ai/pages";
import type { DailyCardItem } from "../../cards/DailyCardItem";
import { deckOptionsPage } from "../../decks/pages";
import { texts } from "./texts";

interface CardToolsProps {
  item?: DailyCardItem;
  deckId?: DeckId;
}

/** Opens a sheet with further actions for the card and its deck. */
export async function showCardTools(navigator: Navigator, props: CardToolsProps): Promise<void> {
  const choice = await navigator.showSheet<"beautify" | "deckOptions">((close) => (
    <CardTools {...props} onChoose={close} />
  ));
  const { item, deckId } = props;
  if (choice === "beautify" && item) {
    const { notetype, card, note } = item;
    await navigator.push(templateBeautifyPage, { notetypeId: notetype.id, ord: card.ord, note });
  }
  if (choice === "deckOptions" && deckId !== undefined) await navigator.push(deckOptionsPage, { deckId });
}

function CardTools({
  item,
  deckId,
  onChoose,
}: CardToolsProps & { onChoose: (choice: "beautify" | "deckOptions") => void }) {
  const say = useText();
  const hasAi = useAtomValue(hasAiProvider) !== false;
  return (
    <Sheet title={say(texts.cardTools)}>
      <div className="-mx-4">
        {item && (hasAi || item.isBeautified) && (
          <Row
            icon={<SparkleIcon className="text-amber" />}
            title={say(texts.beautify)}
            detail={say(texts.beautifyDetail)}
            onTap={() => onChoose("beautify")}
          />
        )}
        {deckId !== undefined && (
          <Row icon={<SettingsIcon />} title={say(texts.deckOptions)} onTap={() => onChoose("deckOptions")} />
        )}
      </div>
    </Sheet>
  );
}
