import { Fragment, type ReactNode, useState } from "react";
import DiagnosticsIcon from "~icons/material-symbols/analytics-outline-rounded";
import PreviousIcon from "~icons/material-symbols/chevron-left-rounded";
import NextIcon from "~icons/material-symbols/chevron-right-rounded";
import DeleteIcon from "~icons/material-symbols/delete-outline-rounded";
import EditIcon from "~icons/material-symbols/edit-outline-rounded";
import FlipIcon from "~icons/material-symbols/flip-rounded";
import LookIcon from "~icons/material-symbols/palette-outline";
import NoteIcon from "~icons/material-symbols/sticky-note-2-outline-rounded";
import CardsIcon from "~icons/material-symbols/style-outline-rounded";
import { findDeckNode } from "../../../core/db/buildDeckTree";
import type { CardId } from "../../../core/db/ids";
import { hasAiProvider } from "../../../core/net/hasAiProvider";
import { useAtomValue, useSetAtom } from "../../../core/state/atom";
import { deckDisplayName } from "../../../core/text/deckNames";
import type { Text } from "../../../core/text/Text";
import { commonTexts } from "../../../core/ui/commonTexts";
import { useNavigator } from "../../../core/ui/navigator/navigatorProvider";
import { Page } from "../../../core/ui/navigator/Page";
import { useClosePage } from "../../../core/ui/navigator/useClosePage";
import { useFlick } from "../../../core/ui/useFlick";
import { useText } from "../../../core/ui/useText";
import { Button } from "../../../core/ui/widgets/Button";
import { EmptyState } from "../../../core/ui/widgets/EmptyState";
import { IconButton } from "../../../core/ui/widgets/IconButton";
import { LoadedView } from "../../../core/ui/widgets/LoadedView";
import { Row, RowGroup } from "../../../core/ui/widgets/Row";
import { SegmentedSwitch } from "../../../core/ui/widgets/SegmentedSwitch";
import { AiFloatingButton, CardAiExpansionBanner } from "../../ai/beside/CardAiExpansionBanner";
import { templateBeautifyPage } from "../../ai/pages";
import { cardItemProvider } from "../../cards/cardItemProvider";
import type { DailyCardItem } from "../../cards/DailyCardItem";
import { StudyFlipCard } from "../../cards/StudyFlipCard";
import { deckListProvider } from "../../decks/deckListProvider";
import { cardEditorPage } from "../../editor/pages";
import { notetypeDisplayName } from "../../notetypes/notetypeDisplayName";
import { PlayableSounds } from "../../render/view/media/PlayableSounds";
import { CardReviewHistorySection } from "../../stats/card/CardReviewHistorySection";
import { CardScheduleTiles } from "../../stats/card/CardScheduleTiles";
import { ListenButton } from "../../study/readAloud/ListenButton";
import type { CardQuery } from "../findCards";
import { confirmDelete } from "../list/confirmDelete";
import { noteDetailScreen } from "../pages";
import { adjacentCardsProvider } from "./adjacentCardsProvider";
import { CardUserNoteSection } from "./CardUserNoteSection";
import { cardTexts } from "./cardTexts";
import { NoteFieldList } from "./NoteFieldList";
import { NoteTags } from "./NoteTags";
import { SuspendedNotice } from "./SuspendedNotice";

interface CardDetailPageProps {
  cardId: CardId;
  /** The list that "next" and "previous" move through. */
  query: CardQuery;
}

type CardDetailTab = "detail" | "diagnostics";

const tabs: readonly { value: CardDetailTab; icon: ReactNode; label: Text }[] = [
  { value: "detail", icon: <CardsIcon />, label: cardTexts.detail },
  { value: "diagnostics", icon: <DiagnosticsIcon />, label: cardTexts.diagnostics },
];

/** Everything about one card: both sides, deck, tags, the learner's own text, fields and review history. */
export function CardDetailPage({ cardId: openedId, query }: CardDetailPageProps) {
  const say = useText();
  const navigator = useNavigator();
  const close = useClosePage();
  const remove = useSetAtom(confirmDelete);
  const [cardId, setCardId] = useState(openedId);
  const [tab, setTab] = useState<CardDetailTab>("detail");
  const { data: item, isLoading } = useAtomValue(cardItemProvider(cardId));
  const isThere = item !== undefined || isLoading;
  const hasAi = useAtomValue(hasAiProvider) !== false;
  const removeAndClose = async () => {
    const isGone = await remove({
      items: { cards: [cardId] },
      question: {
        title: commonTexts.confirmDelete,
        body: cardTexts.reallyDeleteCard,
        confirm: commonTexts.delete,
      },
      done: cardTexts.cardDeleted,
    });
    if (isGone) close();
  };
  return (
    <Page
      title={say(cardTexts.cardDetail)}
      view={tab}
      actions={
        <>
          {item && (hasAi || item.isBeautified) && (
            <IconButton
              icon={<LookIcon />}
              label={say(cardTexts.beautify)}
              onClick={() =>
                navigator.push(templateBeautifyPage, {
                  notetypeId: item.notetype.id,
                  ord: item.card.ord,
                  note: item.note,
                })
              }
            />
          )}
          {isThere && (
            <>
              <IconButton
                icon={<EditIcon />}
                label={say(commonTexts.edit)}
                onClick={() => navigator.push(cardEditorPage, { cardId })}
              />
              <IconButton icon={<DeleteIcon />} label={say(commonTexts.delete)} onClick={removeAndClose} />
            </>
          )}
        </>
      }
      subheader={
        <SegmentedSwitch
          label={say(cardTexts.cardDetail)}
          options={tabs.map((segment) => ({ ...segment, label: say(segment.label) }))}
          value={tab}
          onChange={setTab}
        />
      }
    >
      <LoadedView of={cardItemProvider(cardId)}>
        {(item) => {
          if (!item) return <EmptyState icon={<CardsIcon />} title={say(cardTexts.cardGone)} />;
          if (tab === "diagnostics") return <CardReviewHistorySection card={item.card} />;
          return <CardDetails item={item} query={query} onShow={setCardId} />;
        }}
      </LoadedView>
    </Page>
  );
}

interface CardDetailsProps {
  item: DailyCardItem;
  query: CardQuery;
  onShow: (cardId: CardId) => void;
}

function CardDetails({ item, query, onShow }: CardDetailsProps) {
  const say = useText();
  const navigator = useNavigator();
  const { card, note, notetype } = item;
  const { data: adjacent } = useAtomValue(adjacentCardsProvider({ cardId: card.id, query }));
  const deck = findDeckNode(useAtomValue(deckListProvider).roots, card.did)?.deck;
  const deckName = deck ? deckDisplayName(deck) : cardTexts.defaultDeck;
  const [isFlipped, setFlipped] = useState(false);
  const flip = () => setFlipped(!isFlipped);
  const show = (cardId?: CardId) => {
    if (cardId === undefined) return;
    setFlipped(false);
    onShow(cardId);
  };
  const flickHandlers = useFlick({
    onLeft: () => show(adjacent?.next),
    onRight: () => show(adjacent?.previous),
  });
  return (
    <div className="flex flex-col gap-4">
      {/*
       * A finger on the card also scrolls the page. `max-h` keeps the buttons clear of the floating one, which is
       * higher above the audio player.
       */}
      <div
        {...flickHandlers}
        className="mx-auto aspect-[5/7] max-h-[max(12rem,100dvh-16rem)] in-[body:has(.mini-player)]:max-h-[max(12rem,100dvh-20rem)] w-full max-w-[44dvh] [&_[data-card-scroll]]:overscroll-auto"
      >
        <StudyFlipCard key={card.id} item={item} isFlipped={isFlipped} onTap={flip} hasStar />
      </div>
      {/* Stays the same for all cards, or keyboard users would lose the focus with each "Next card". */}
      <div className="mx-auto flex w-full max-w-72 items-center justify-between">
        <IconButton
          icon={<PreviousIcon />}
          label={say(cardTexts.previousCard)}
          disabled={adjacent && !adjacent.previous}
          onClick={() => show(adjacent?.previous)}
        />
        <Button kind="secondary" icon={<FlipIcon />} onClick={flip} className="whitespace-nowrap">
          {say(cardTexts.flipCard)}
        </Button>
        <ListenButton cardId={card.id} title={say(deckName)} />
        <IconButton
          icon={<NextIcon />}
          label={say(cardTexts.nextCard)}
          disabled={adjacent && !adjacent.next}
          onClick={() => show(adjacent?.next)}
        />
      </div>
      <Fragment key={card.id}>
        {adjacent?.previous && <FetchedAhead cardId={adjacent.previous} />}
        {adjacent?.next && <FetchedAhead cardId={adjacent.next} />}
        {card.queue === -1 && <SuspendedNotice place={{ cardId: card.id }} count={1} />}
        <CardScheduleTiles card={card} deckName={deckName} />
        <NoteTags tags={note.tags} />
        <CardAiExpansionBanner item={item} isBack={isFlipped} />
        <CardUserNoteSection noteId={note.id} />
        <section>
          <h2 className="mb-2 px-1 font-bold text-base">{say(cardTexts.fields)}</h2>
          <PlayableSounds>
            <NoteFieldList note={note} notetype={notetype} />
          </PlayableSounds>
        </section>
        <RowGroup>
          <Row
            icon={<NoteIcon />}
            title={say(cardTexts.noteDetails)}
            value={say(notetypeDisplayName(notetype))}
            onTap={() => navigator.push(noteDetailScreen, { noteId: note.id })}
          />
        </RowGroup>
        <AiFloatingButton item={item} />
      </Fragment>
    </div>
  );
}

/** Loads an adjacent card in advance, so that it appears at once. */
function FetchedAhead({ cardId }: { cardId: CardId }) {
  useAtomValue(cardItemProvider(cardId));
  return null;
}
