import { useState } from "react";
import TemplatesIcon from "~icons/material-symbols/dashboard-customize-outline-rounded";
import FolderIcon from "~icons/material-symbols/folder-open-outline-rounded";
import UnlinkIcon from "~icons/material-symbols/link-off-rounded";
import LinkIcon from "~icons/material-symbols/link-rounded";
import SwipeIcon from "~icons/material-symbols/swipe-outline-rounded";
import { type AnkiCard, ankiCard } from "../../../core/db/AnkiCard";
import { findDeckNode } from "../../../core/db/buildDeckTree";
import { collectionWrite } from "../../../core/db/collectionWrite";
import { type CardId, type DeckId, defaultDeckId, type NoteId } from "../../../core/db/ids";
import type { AnkiNotetype } from "../../../core/db/notetypes/AnkiNotetype";
import { collectClozeOrdinals, hasClozeCards } from "../../../core/db/notetypes/collectClozeOrdinals";
import { atom, useAtomValue, useSetAtom } from "../../../core/state/atom";
import { deckDisplayName, deckPath } from "../../../core/text/deckNames";
import type { Text } from "../../../core/text/Text";
import { useNavigator } from "../../../core/ui/navigator/navigatorProvider";
import { showOutcome } from "../../../core/ui/showOutcome";
import { useText } from "../../../core/ui/useText";
import { Button } from "../../../core/ui/widgets/Button";
import { Card } from "../../../core/ui/widgets/Card";
import { Chip } from "../../../core/ui/widgets/Chip";
import { EmptyState } from "../../../core/ui/widgets/EmptyState";
import { SwipePager } from "../../../core/ui/widgets/SwipePager";
import { DailyCardItem } from "../../cards/DailyCardItem";
import { lookOfCard, templateOf } from "../../cards/readCardParts";
import { looksProvider } from "../../cards/templateLooks";
import { deckListProvider } from "../../decks/deckListProvider";
import { pickTargetDeck } from "../../decks/pickDeck";
import { templateDisplayName } from "../../notetypes/notetypeDisplayName";
import { templateEditPage } from "../../notetypes/pages";
import { CardPreview } from "../cards/CardPreview";
import { cardTexts } from "../cards/cardTexts";
import { confirmDelete } from "../list/confirmDelete";
import { linkTemplate } from "./linkTemplate";
import type { NoteDetail } from "./noteDetailProvider";

const storeLink = collectionWrite(linkTemplate);

/** Asks for a deck, and adds the card to it that a template generates for a note. */
const linkToDeck = atom(null, async (_get, set, { nid, ord }: { nid: NoteId; ord: number }) => {
  const deck = await set(pickTargetDeck);
  if (deck)
    showOutcome(await set(storeLink, { nid, ord, did: deck.id }), cardTexts.linked(deckDisplayName(deck)));
});

/** What the cards of a note are generated from: its templates, or each of its blanks. */
function cardSources({ note, cards }: NoteDetail, notetype: AnkiNotetype): { ord: number; title: Text }[] {
  const [first] = notetype.tmpls;
  if (!first || !hasClozeCards(notetype))
    return notetype.tmpls.map((template) => ({
      ord: template.ord,
      title: templateDisplayName(notetype, template),
    }));
  // Cards may remain after their blank was deleted.
  const ords = new Set([...collectClozeOrdinals(note.flds, notetype), ...cards.map(({ ord }) => ord)]);
  const { zh, en } = templateDisplayName(notetype, first);
  return [...ords]
    .sort((a, b) => a - b)
    .map((ord) => ({
      ord,
      title: ords.size > 1 ? { zh: `${zh} ${ord + 1}`, en: `${en} ${ord + 1}` } : { zh, en },
    }));
}

/** The templates or blanks of a note. Each shows its card's deck, or offers to add the missing card. */
export function NoteDetailTemplates({ detail }: { detail: NoteDetail }) {
  const say = useText();
  const [chosenIndex, setChosenIndex] = useState(0);
  const { notetype } = detail;
  if (!notetype?.tmpls.length) {
    const [title, body] = notetype
      ? [cardTexts.noTemplates, cardTexts.noTemplatesBody]
      : [cardTexts.notetypeGone, cardTexts.notetypeGoneBody];
    return <EmptyState icon={<TemplatesIcon />} title={say(title)} body={say(body)} />;
  }
  const sources = cardSources(detail, notetype);
  const count = sources.length;
  const index = Math.min(chosenIndex, count - 1);
  return (
    <section>
      <h2 className="mb-2 flex justify-between px-1 font-bold text-muted text-sm">
        {say(cardTexts.templateList(notetype.tmpls.length))}
        {count > 1 && (
          <span className="text-brand tabular-nums">
            {index + 1}/{count}
          </span>
        )}
      </h2>
      <SwipePager
        count={count}
        index={index}
        onChange={setChosenIndex}
        className="px-1 pb-2"
        rowClassName="-mx-1"
      >
        {(position) => <CardSource {...sources[position]!} detail={detail} notetype={notetype} />}
      </SwipePager>
      {notetype.tmpls.length > 1 && (
        <p className="mt-3 flex items-center justify-center gap-1 text-muted text-xs">
          <SwipeIcon className="text-base" />
          {say(cardTexts.swipeTemplates)}
        </p>
      )}
    </section>
  );
}

interface CardSourceProps {
  detail: NoteDetail;
  notetype: AnkiNotetype;
  ord: number;
  title: Text;
}

function CardSource({ detail: { note, cards }, notetype, ord, title }: CardSourceProps) {
  const say = useText();
  const navigator = useNavigator();
  const startLink = useSetAtom(linkToDeck);
  const remove = useSetAtom(confirmDelete);
  const card = cards.find((candidate) => candidate.ord === ord);
  const { data: looks } = useAtomValue(looksProvider);
  const preview = new DailyCardItem({
    note,
    notetype,
    card: card ?? previewCard(note.id, ord),
    override: looks && lookOfCard(looks, notetype, ord),
  });
  return (
    <Card className="flex h-full flex-col gap-3">
      <h3 className="wrap-anywhere flex items-center justify-between gap-2 font-bold text-base">
        {say(title)}
        {!card && (
          <span className="shrink-0">
            <Chip>{say(cardTexts.notLinked)}</Chip>
          </span>
        )}
      </h3>
      <div className="relative transition-transform duration-150 has-[>button:active]:scale-98">
        <CardPreview item={preview} className="h-36 rounded-2xl bg-raised/50" />
        {/* Covers the card, or taps would press the card's own buttons. */}
        <button
          type="button"
          aria-label={say(cardTexts.openTemplate)}
          onClick={() =>
            navigator.push(templateEditPage, { notetypeId: notetype.id, ord: templateOf(notetype, ord).ord })
          }
          className="absolute inset-0 rounded-2xl"
        />
      </div>
      <div className="flex flex-wrap items-center justify-end gap-2 text-muted text-sm">
        <FolderIcon className="shrink-0 text-xl" />
        <span className="wrap-anywhere min-w-32 flex-1">
          {card ? <DeckName id={card.did} /> : say(cardTexts.noDeckNoCard)}
        </span>
        {card ? (
          <Button
            kind="danger"
            icon={<UnlinkIcon />}
            onClick={() =>
              remove({ items: { cards: [card.id] }, question: unlinkQuestion, done: cardTexts.unlinked })
            }
            className="px-3"
          >
            {say(cardTexts.unlink)}
          </Button>
        ) : (
          <Button
            kind="secondary"
            icon={<LinkIcon />}
            onClick={() => startLink({ nid: note.id, ord })}
            className="px-3"
          >
            {say(cardTexts.link)}
          </Button>
        )}
      </div>
    </Card>
  );
}

const unlinkQuestion = {
  title: cardTexts.confirmUnlink,
  body: cardTexts.confirmUnlinkBody,
  confirm: cardTexts.doUnlink,
};

const previewCard = (nid: AnkiCard["nid"], ord: number) =>
  ankiCard({ id: 0 as CardId, nid, did: defaultDeckId, ord });

function DeckName({ id }: { id: DeckId }) {
  const say = useText();
  const deck = findDeckNode(useAtomValue(deckListProvider).roots, id)?.deck;
  if (!deck) return say(cardTexts.unknownDeck(id));
  return say(cardTexts.targetDeck(say(deckPath(deck.name))));
}
