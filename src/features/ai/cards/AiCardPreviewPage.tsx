import { Fragment, useMemo, useState } from "react";
import AddIcon from "~icons/material-symbols/add-rounded";
import SaveIcon from "~icons/material-symbols/download-done-rounded";
import LayersIcon from "~icons/material-symbols/stacks-outline-rounded";
import CardsIcon from "~icons/material-symbols/style-outline-rounded";
import type { AnkiDeck } from "../../../core/db/AnkiDeck";
import { flattenDeckTree, isPlaceholder } from "../../../core/db/buildDeckTree";
import { type DeckId, defaultDeckId } from "../../../core/db/ids";
import { notetypeListProvider } from "../../../core/db/notetypes/notetypeListProvider";
import { useAtom, useAtomValue, useSetAtom, useStore } from "../../../core/state/atom";
import { preferenceStoreProvider } from "../../../core/state/services";
import { deckDisplayName, withDeckAbove } from "../../../core/text/deckNames";
import { AppToast } from "../../../core/ui/AppToast";
import { commonTexts } from "../../../core/ui/commonTexts";
import { blockDoubleTap } from "../../../core/ui/doubleTap";
import { useNavigator } from "../../../core/ui/navigator/navigatorProvider";
import { Page } from "../../../core/ui/navigator/Page";
import { useClosePage } from "../../../core/ui/navigator/useClosePage";
import { useText } from "../../../core/ui/useText";
import { Button, Spinner } from "../../../core/ui/widgets/Button";
import { EmptyState } from "../../../core/ui/widgets/EmptyState";
import { PickerButton } from "../../../core/ui/widgets/PickerButton";
import { deckListProvider } from "../../decks/deckListProvider";
import { pickTargetDeck } from "../../decks/pickDeck";
import { lastDeck } from "../../editor/lastCard";
import { GemBalance } from "../GemBalance";
import type { AiCardDraft } from "./AiCardDraft";
import { DraftTile } from "./DraftTile";
import { changeDrafts, draftBatchProvider } from "./draftBatch";
import { draftNote } from "./draftNote";
import { generationProvider } from "./generateDrafts";
import { isSavingDraftsProvider, saveDrafts } from "./saveDrafts";
import { showDraftEditor } from "./showDraftEditor";
import { showMoreCardsSheet } from "./showMoreCardsSheet";
import { startGeneration } from "./startGeneration";
import { texts } from "./texts";

type PickedDeck = Pick<AnkiDeck, "id" | "name">;

/** Lists the drafts to edit, delete or save. The remaining ones stay until the next visit. */
export function AiCardPreviewPage({ deckId }: { deckId?: DeckId }) {
  const say = useText();
  const close = useClosePage<boolean>();
  const store = useStore();
  const [batch, setBatch] = useAtom(draftBatchProvider);
  const { drafts, source } = batch;
  const isEmpty = useAtomValue(generationProvider) === undefined && drafts.length === 0;
  const { roots } = useAtomValue(deckListProvider);
  const decks = useMemo(() => flattenDeckTree(roots).filter((each) => !isPlaceholder(each)), [roots]);
  const findDeck = (id?: DeckId) => decks.find((each) => each.id === id);
  const [lastDeckId] = useState(() => lastDeck(store.get(preferenceStoreProvider)));
  const deck =
    findDeck(batch.deckId) ?? findDeck(deckId) ?? findDeck(lastDeckId) ?? findDeck(defaultDeckId) ?? decks[0];
  const pickDeck = useSetAtom(pickTargetDeck);
  const save = useSetAtom(saveDrafts);
  const isSaving = useAtomValue(isSavingDraftsProvider);
  const [hasSaved, setSaved] = useState(false);
  const counts = { total: drafts.length, selected: drafts.filter((draft) => draft.selected).length };

  const saveSelected = async () => {
    if (!deck || !(await save(deck))) return;
    setSaved(true);
    const isMoreComing = store.get(generationProvider) !== undefined;
    if (store.get(draftBatchProvider).drafts.length === 0 && !isMoreComing) close(true);
  };

  return (
    <Page
      title={say(texts.preview)}
      actions={<GemBalance />}
      footer={
        drafts.length > 0 && (
          <Button
            wide
            icon={<SaveIcon className="text-lg" />}
            busy={isSaving}
            disabled={counts.selected === 0 || !deck}
            onClick={saveSelected}
          >
            {say(counts.selected > 0 ? texts.save(counts) : texts.selectCards)}
          </Button>
        )
      }
    >
      <div className="flex flex-col gap-3">
        {deck && drafts.length > 0 && (
          <PickerButton
            icon={<LayersIcon />}
            caption={say(withDeckAbove(texts.deck, deck.name))}
            value={say(deckDisplayName(deck))}
            onTap={async () => {
              const picked = await pickDeck({ selected: deck.id });
              if (picked) setBatch({ ...store.get(draftBatchProvider), deckId: picked.id });
            }}
          />
        )}
        {deck && <DraftList drafts={drafts} deck={deck} counts={counts} source={source} />}
        {source && !isEmpty && <MoreCards source={source} />}
        {isEmpty && (
          <EmptyState
            icon={<CardsIcon />}
            title={say(texts.noCards)}
            body={say(texts.noCardsBody)}
            action={
              <Button kind="secondary" onClick={() => close(hasSaved)}>
                {say(commonTexts.back)}
              </Button>
            }
          />
        )}
      </div>
    </Page>
  );
}

interface DraftListProps {
  drafts: readonly AiCardDraft[];
  deck: PickedDeck;
  counts: { total: number; selected: number };
  /** The text from which more cards can be made. */
  source: string;
}

function DraftList({ drafts, deck, counts, source }: DraftListProps) {
  const say = useText();
  const navigator = useNavigator();
  const change = useSetAtom(changeDrafts);
  const { data: notetypes } = useAtomValue(notetypeListProvider);
  const notes = useMemo(
    () => notetypes && drafts.map((draft) => draftNote(draft, { notetypes, deck })),
    [drafts, notetypes, deck],
  );
  const [lastRemoval, setLastRemoval] = useState<{ draft: AiCardDraft; index: number }>();
  if (!notes) return null;

  const replace = (next: AiCardDraft) =>
    change((now) => now.map((each) => (each.id === next.id ? next : each)));
  const hasAll = counts.selected === counts.total;
  const undo = lastRemoval && (
    <div className="flex items-center rounded-2xl bg-raised py-1 pr-1 pl-4 text-muted text-sm">
      <span role="status" className="flex-1">
        {say(texts.removed)}
      </span>
      <Button
        kind="quiet"
        className="px-3 text-brand"
        onClick={() => {
          change((now) => now.toSpliced(lastRemoval.index, 0, lastRemoval.draft));
          setLastRemoval(undefined);
        }}
      >
        {say(texts.undo)}
      </Button>
    </div>
  );
  return (
    <>
      {drafts.length > 0 && (
        <div className="-my-1 flex flex-wrap items-center justify-end">
          <span className="flex-[1_1_6.5rem] px-1 font-semibold text-muted text-sm">
            {say(texts.summary(counts))}
          </span>
          <span className="flex">
            {source && <AddCards source={source} />}
            <Button
              kind="quiet"
              className="px-3 text-brand"
              onClick={() => change((now) => now.map((draft) => ({ ...draft, selected: !hasAll })))}
            >
              {say(hasAll ? texts.deselectAll : texts.selectAll)}
            </Button>
          </span>
        </div>
      )}
      {drafts.map((draft, index) => {
        const { notetype, problem } = notes[index]!;
        return (
          <Fragment key={draft.id}>
            {lastRemoval?.index === index && undo}
            <DraftTile
              number={index + 1}
              draft={draft}
              notetype={notetype}
              problem={problem?.text}
              onToggle={() => replace({ ...draft, selected: !draft.selected })}
              onEdit={async (field) => {
                const fields = await showDraftEditor(navigator, {
                  draft,
                  number: index + 1,
                  notetype,
                  field,
                });
                if (fields) replace({ ...draft, fields });
              }}
              onRemove={() => {
                change((now) => now.filter(({ id }) => id !== draft.id));
                setLastRemoval({ draft, index });
                // "Undo" appears in its place.
                blockDoubleTap();
              }}
            />
          </Fragment>
        );
      })}
      {lastRemoval && lastRemoval.index >= drafts.length && undo}
    </>
  );
}

/** Makes more cards from the same text, about points that the drafts do not cover yet. */
function useMoreCards(source: string) {
  const navigator = useNavigator();
  const generate = useSetAtom(startGeneration);
  return async () => {
    const count = await showMoreCardsSheet(navigator);
    if (count && (await generate({ source, count, isMore: true }))) AppToast.showSuccess(texts.moreCame);
  };
}

/** Does the same as `MoreCards`, which is far away at the end of a long list. */
function AddCards({ source }: { source: string }) {
  const say = useText();
  const isRunning = useAtomValue(generationProvider) !== undefined;
  const addCards = useMoreCards(source);
  return (
    <Button
      kind="quiet"
      className="gap-1 px-3 text-brand"
      icon={isRunning ? <Spinner /> : <AddIcon className="text-lg" />}
      disabled={isRunning}
      onClick={addCards}
    >
      {say(isRunning ? texts.adding : texts.add)}
    </Button>
  );
}

function MoreCards({ source }: { source: string }) {
  const say = useText();
  const generation = useAtomValue(generationProvider);
  const addCards = useMoreCards(source);
  if (generation)
    return (
      <div className="flex min-h-12 items-center gap-2.5 rounded-2xl bg-brand-soft pl-4 text-brand">
        <Spinner />
        <span role="status" className="flex-1 py-1 font-semibold text-sm">
          {say(texts.moreComing)}
        </span>
        <Button kind="quiet" className="text-brand" onClick={generation.cancel}>
          {say(commonTexts.cancel)}
        </Button>
      </div>
    );
  return (
    <Button kind="secondary" wide icon={<AddIcon className="text-lg" />} onClick={addCards}>
      {say(texts.more)}
    </Button>
  );
}
