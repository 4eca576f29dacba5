import { useState } from "react";
import AddIcon from "~icons/material-symbols/add-rounded";
import AiIcon from "~icons/material-symbols/auto-awesome-rounded";
import TypeIcon from "~icons/material-symbols/category-outline-rounded";
import DeleteIcon from "~icons/material-symbols/delete-outline-rounded";
import AllIcon from "~icons/material-symbols/select-all-rounded";
import { collectionWrite } from "../../../core/db/collectionWrite";
import type { NoteId, NotetypeId } from "../../../core/db/ids";
import { type AnkiNotetype, StockKind } from "../../../core/db/notetypes/AnkiNotetype";
import { notetypeListProvider } from "../../../core/db/notetypes/notetypeListProvider";
import { stockNotetypeForKind } from "../../../core/db/setup/buildStockNotetypes";
import { aiPrices } from "../../../core/net/contract/prices";
import { hasAiProvider } from "../../../core/net/hasAiProvider";
import { useAtomValue, useSetAtom } from "../../../core/state/atom";
import { moved } from "../../../core/text/moved";
import { AppToast } from "../../../core/ui/AppToast";
import { commonTexts } from "../../../core/ui/commonTexts";
import { useNavigator } from "../../../core/ui/navigator/navigatorProvider";
import { Page } from "../../../core/ui/navigator/Page";
import { showOutcome } from "../../../core/ui/showOutcome";
import { useLanguage, useText } from "../../../core/ui/useText";
import { Button } from "../../../core/ui/widgets/Button";
import { Chip } from "../../../core/ui/widgets/Chip";
import { EmptyState } from "../../../core/ui/widgets/EmptyState";
import { IconButton } from "../../../core/ui/widgets/IconButton";
import { LoadedView } from "../../../core/ui/widgets/LoadedView";
import { ReorderableList } from "../../../core/ui/widgets/ReorderableList";
import { Row, RowGroup } from "../../../core/ui/widgets/Row";
import { SearchField } from "../../../core/ui/widgets/SearchField";
import { showNoteTypeSelector } from "../../notetypes/NoteTypeSelector";
import { notetypeDisplayName } from "../../notetypes/notetypeDisplayName";
import { GemPrice } from "../GemPrice";
import {
  type AiPrompt,
  AiPromptRepository,
  allPromptsProvider,
  blankPrompt,
  type NewAiPrompt,
  promptPlace,
  promptsOfNotetypeProvider,
} from "./AiPromptRepository";
import { PlaceholderChipText } from "./PlaceholderChipText";
import { aiPromptAssistantPage, aiPromptEditorPage } from "./pages";
import { startersBeside } from "./suggestedPrompts";
import { positionLabels, texts } from "./texts";

const deletePrompt = collectionWrite(AiPromptRepository.deletePrompt, { makesRoom: true });
const setOrder = collectionWrite(AiPromptRepository.setOrder);

/** On both sides, because the learner looks for a new prompt on the next card. */
const newPrompt = (notetypeId?: NotetypeId): NewAiPrompt => ({
  ...blankPrompt,
  ...promptPlace(notetypeId),
  showPosition: "both",
});

interface AiPromptListPageProps {
  notetypeId?: NotetypeId;
  /** The note that the learner comes from, to try suggested prompts on. */
  noteId?: NoteId;
}

/** Lists the learner's prompts for one note type, or for all. */
export function AiPromptListPage({ notetypeId: initialId, noteId }: AiPromptListPageProps) {
  const say = useText();
  const navigator = useNavigator();
  const [notetypeId, setNotetypeId] = useState(initialId);
  const [query, setQuery] = useState("");
  const hasAi = useAtomValue(hasAiProvider);
  const { data: notetypes } = useAtomValue(notetypeListProvider);
  const notetype = notetypes?.find(({ id }) => id === notetypeId);

  const pickNotetype = async () => {
    const picked = await showNoteTypeSelector(navigator, { selected: notetypeId });
    if (picked) setNotetypeId(picked.id);
  };
  const createPrompt = () => navigator.push(aiPromptEditorPage, { prompt: newPrompt(notetypeId) });
  return (
    <Page
      title={say(texts.prompts)}
      footer={
        <div className="flex gap-2 *:flex-auto">
          {notetypeId && hasAi && (
            <Button
              kind="secondary"
              className="px-3"
              icon={<AiIcon />}
              onClick={() => navigator.push(aiPromptAssistantPage, { notetypeId, noteId })}
            >
              {say(texts.propose)}
            </Button>
          )}
          <Button icon={<AddIcon />} className="px-3" onClick={createPrompt}>
            {say(texts.newPrompt)}
          </Button>
        </div>
      }
    >
      <RowGroup>
        <Row
          icon={<TypeIcon />}
          title={notetype ? say(notetypeDisplayName(notetype)) : say(texts.everyNotetype)}
          onTap={pickNotetype}
        />
        {notetypeId && (
          <Row
            icon={<AllIcon />}
            title={say(texts.showEveryNotetype)}
            chevron={false}
            onTap={() => setNotetypeId(undefined)}
          />
        )}
      </RowGroup>
      <LoadedView of={notetypeId ? promptsOfNotetypeProvider(notetypeId) : allPromptsProvider}>
        {(stored) => <Prompts stored={stored} query={query} onSearch={setQuery} notetype={notetype} />}
      </LoadedView>
    </Page>
  );
}

interface PromptsProps {
  stored: readonly AiPrompt[];
  query: string;
  onSearch: (query: string) => void;
  /** `undefined` in the list for all note types. */
  notetype?: AnkiNotetype;
}

const minPromptsForSearch = 6;

function Prompts({ stored, query, onSearch, notetype }: PromptsProps) {
  const say = useText();
  const saveOrder = useSetAtom(setOrder);
  // Optimistic update: the new order, until the database has been read again.
  const [optimistic, setOptimistic] = useState<{ of: readonly AiPrompt[]; list: readonly AiPrompt[] }>();
  const prompts = optimistic?.of === stored ? optimistic.list : stored;
  const own = prompts.filter(({ isSuggested }) => !isSuggested);
  const word = query.trim().toLowerCase();
  const matches = own.filter(({ name, promptTemplate }) =>
    [name, promptTemplate].some((text) => text.toLowerCase().includes(word)),
  );
  const move = async (from: number, to: number) => {
    // Prompts that the search hides keep their places.
    const next = moved(matches, from, to).values();
    const list = prompts.map((prompt) => (matches.includes(prompt) ? next.next().value! : prompt));
    setOptimistic({ of: stored, list });
    const outcome = await saveOrder({ ids: list.map(({ id }) => id) });
    if (outcome.ok) return;
    setOptimistic(undefined);
    AppToast.error(outcome.error);
  };
  if (own.length === 0)
    return (
      <>
        <p className="my-4 px-1 text-muted text-sm">{say(texts.noneDetail)}</p>
        <StarterPrompts own={own} notetype={notetype} />
      </>
    );
  return (
    <>
      {own.length >= minPromptsForSearch && (
        <SearchField value={query} onChange={onSearch} placeholder={say(texts.search)} />
      )}
      <p aria-live="polite" className="my-2 px-1 text-muted text-sm">
        {say(texts.promptCount(matches.length))}
      </p>
      {matches.length === 0 ? (
        <EmptyState title={say(texts.noneFound)} body={say(texts.otherWords)} />
      ) : (
        <ReorderableList
          items={matches}
          keyOf={({ id }) => id}
          nameOf={({ name }) => name}
          onMove={move}
          className="flex flex-col gap-3"
        >
          {(prompt, handle) => <PromptTile prompt={prompt} handle={handle} showsType={!notetype} />}
        </ReorderableList>
      )}
      {!word && <StarterPrompts own={own} notetype={notetype} />}
    </>
  );
}

/** The names of its fields work for every note type: they stand for the first two fields. */
const everyNotetype = stockNotetypeForKind(StockKind.basic);

/** The built-in prompts. Editing one creates a prompt of the learner's own. */
function StarterPrompts({ own, notetype }: { own: readonly AiPrompt[]; notetype?: AnkiNotetype }) {
  const say = useText();
  const language = useLanguage();
  const navigator = useNavigator();
  const starters = startersBeside(own, { notetype: notetype ?? everyNotetype, language });
  if (starters.length === 0) return null;
  return (
    <div className="mt-5">
      <RowGroup title={say(texts.builtIn)}>
        {starters.map(({ id, name, promptTemplate }) => (
          <Row
            key={id}
            title={name}
            detail={
              <span className="line-clamp-2">
                <PlaceholderChipText text={promptTemplate} notetype={notetype ?? everyNotetype} />
              </span>
            }
            onTap={() =>
              navigator.push(aiPromptEditorPage, {
                prompt: { ...newPrompt(notetype?.id), name, promptTemplate },
              })
            }
          />
        ))}
      </RowGroup>
    </div>
  );
}

interface PromptTileProps {
  prompt: AiPrompt;
  handle: React.ReactNode;
  showsType: boolean;
}

function PromptTile({ prompt, handle, showsType }: PromptTileProps) {
  const say = useText();
  const navigator = useNavigator();
  const remove = useSetAtom(deletePrompt);
  const { data: notetypes } = useAtomValue(notetypeListProvider);
  const notetype = notetypes?.find(({ id }) => `${id}` === prompt.targetId);
  const confirmDelete = async () => {
    const question = {
      title: texts.deletePrompt,
      body: texts.reallyDelete(prompt.name),
      confirm: commonTexts.delete,
    };
    if (await navigator.confirm({ ...question, danger: true }))
      showOutcome(await remove({ id: prompt.id }), texts.deleted);
  };
  const position = positionLabels[prompt.showPosition as keyof typeof positionLabels];
  return (
    <div className="flex items-start rounded-[1.25rem] border border-line/60 bg-surface py-2 pr-1 pl-3 shadow-card">
      {handle}
      <button
        type="button"
        onClick={() => navigator.push(aiPromptEditorPage, { prompt })}
        className="min-w-0 flex-1 py-1.5 text-left"
      >
        <span className="block font-bold text-base">{prompt.name}</span>
        <span className="mt-0.5 line-clamp-2 text-muted text-sm">
          <PlaceholderChipText text={prompt.promptTemplate} notetype={notetype ?? everyNotetype} />
        </span>
        <span className="mt-1.5 flex flex-wrap gap-1.5">
          {position && <Chip>{say(position)}</Chip>}
          {(showsType || prompt.targetId === "0") && (
            <Chip tone="brand">
              {notetype ? say(notetypeDisplayName(notetype)) : say(texts.everyNotetype)}
            </Chip>
          )}
          {prompt.autoExecute && (
            <Chip tone="warning">
              {say(texts.autoExecute)} <GemPrice gems={aiPrices.answer} />
            </Chip>
          )}
        </span>
      </button>
      <IconButton
        icon={<DeleteIcon />}
        label={`${say(commonTexts.delete)} ${prompt.name}`}
        onClick={confirmDelete}
        className="text-muted"
      />
    </div>
  );
}
