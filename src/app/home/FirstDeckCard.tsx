import { useNavigator } from "../../core/ui/navigator/navigatorProvider";
import { useText } from "../../core/ui/useText";
import { Button } from "../../core/ui/widgets/Button";
import { Card } from "../../core/ui/widgets/Card";
import { deckOptionsPage } from "../../features/decks/pages";
import { deckImportPage } from "../../features/import/pages";
import { ReadingSprout } from "../start/ReadingSprout";
import { texts } from "./texts";

/** In place of today's goal as long as there is not a single card. */
export function FirstDeckCard() {
  const say = useText();
  const navigator = useNavigator();
  return (
    <Card className="flex flex-col items-center px-5 pt-5 text-center">
      <ReadingSprout className="size-32 overflow-visible" />
      <h2 className="mt-3 font-bold text-lg">{say(texts.noCardsYet)}</h2>
      <p className="mt-1 text-sm text-muted">{say(texts.noCardsYetBody)}</p>
      <div className="mt-4 flex w-full flex-wrap gap-2.5 *:flex-1">
        <Button kind="secondary" onClick={() => navigator.push(deckOptionsPage, {})}>
          {say(texts.newDeck)}
        </Button>
        <Button onClick={() => navigator.push(deckImportPage)}>{say(texts.importDeck)}</Button>
      </div>
    </Card>
  );
}
