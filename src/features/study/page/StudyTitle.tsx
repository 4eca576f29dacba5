import { findDeckNode } from "../../../core/db/buildDeckTree";
import type { DeckId } from "../../../core/db/ids";
import { useAtomValue } from "../../../core/state/atom";
import { deckDisplayName } from "../../../core/text/deckNames";
import { takeLostFocus } from "../../../core/ui/navigator/focusTitle";
import { useText } from "../../../core/ui/useText";
import { Chip } from "../../../core/ui/widgets/Chip";
import { deckListProvider } from "../../decks/deckListProvider";
import { texts } from "./texts";

/** The title that the page was opened with, or the name of the deck. */
export function useStudyTitle({ deckId, title }: { deckId?: DeckId; title?: string }): string {
  const say = useText();
  const deck = findDeckNode(useAtomValue(deckListProvider).roots, deckId)?.deck;
  const name = deck ? deckDisplayName(deck) : deckId === undefined ? texts.allDecks : texts.defaultDeck;
  return title?.trim() || say(name);
}

export function StudyTitle({ title, isTrial }: { title: string; isTrial: boolean }) {
  const say = useText();
  return (
    <h1
      ref={takeLostFocus}
      className="flex min-w-0 flex-1 items-center gap-2 font-bold @max-[19rem]:text-base text-lg leading-tight"
    >
      {isTrial && (
        <span className="shrink-0">
          <Chip tone="brand">{say(texts.trial)}</Chip>
        </span>
      )}
      <span className="line-clamp-2 @max-[16rem]:line-clamp-1 break-words @max-[16rem]:break-all">
        {title}
      </span>
    </h1>
  );
}
