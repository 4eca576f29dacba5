import { type ReactNode, useEffect, useRef, useState } from "react";
import AiIcon from "~icons/material-symbols/auto-awesome-rounded";
import BookmarkIcon from "~icons/material-symbols/bookmark-add-outline-rounded";
import PromptIcon from "~icons/material-symbols/lightbulb-outline-rounded";
import PlayIcon from "~icons/material-symbols/play-arrow-rounded";
import AgainIcon from "~icons/material-symbols/refresh-rounded";
import ShuffleIcon from "~icons/material-symbols/shuffle-rounded";
import StopIcon from "~icons/material-symbols/stop-circle-outline-rounded";
import TuneIcon from "~icons/material-symbols/tune-rounded";
import { collectionWrite } from "../../../core/db/collectionWrite";
import { aiPrices } from "../../../core/net/contract/prices";
import { useAtomValue, useSetAtom, useStore } from "../../../core/state/atom";
import { clockProvider } from "../../../core/state/services";
import { AppToast } from "../../../core/ui/AppToast";
import { useNavigator } from "../../../core/ui/navigator/navigatorProvider";
import { scrollerOf } from "../../../core/ui/scrollerOf";
import { useLanguage, useText } from "../../../core/ui/useText";
import { Button, Spinner } from "../../../core/ui/widgets/Button";
import { Card } from "../../../core/ui/widgets/Card";
import { ChipRow, ChoiceChip } from "../../../core/ui/widgets/Chip";
import { IconButton } from "../../../core/ui/widgets/IconButton";
import { LoadedView } from "../../../core/ui/widgets/LoadedView";
import { Sheet } from "../../../core/ui/widgets/Sheet";
import { ExpansionText } from "../ExpansionText";
import { cleanAiErrorMessage } from "../explainAiFailure";
import { PriceTag } from "../PriceTag";
import { type AiPrompt, promptKey, promptsOfNotetypeProvider } from "../prompts/AiPromptRepository";
import { askForSuggestions } from "../prompts/askForSuggestions";
import { aiPromptListPage } from "../prompts/pages";
import { keepSuggestion, storeSuggestions } from "../prompts/suggestedPrompts";
import { readyForAi } from "../readyForAi";
import { texts as aiTexts } from "../texts";
import { AiChat, FollowUpField, followUpDraftProvider } from "./AiChat";
import { lastRunProvider, runningKeyProvider, useAnswerAt, useRunAt } from "./aiRuns";
import { chatPlaceOf, runPrompt } from "./askAboutNote";
import { noteExpansionsProvider } from "./NoteAiExpansionRepository";
import { NoteAiStatus } from "./NoteAiStatus";
import type { AiExpansionStart } from "./showAiExpansion";
import { texts } from "./texts";
import { useCardPrompts } from "./useCardPrompts";

const keepAsPrompt = collectionWrite(keepSuggestion);
const replaceSuggestions = collectionWrite(storeSuggestions);

/** Runs prompts on a note, stores the answers, and takes follow-up questions. */
export function AiCardExpansion(start: AiExpansionStart) {
  const { note, notetype } = start.item;
  return (
    <LoadedView of={promptsOfNotetypeProvider(notetype.id)}>
      {() => <LoadedView of={noteExpansionsProvider(note.id)}>{() => <Expansion {...start} />}</LoadedView>}
    </LoadedView>
  );
}

function Expansion({ item, promptKey: startKey }: AiExpansionStart) {
  const say = useText();
  const navigator = useNavigator();
  const store = useStore();
  const clock = useAtomValue(clockProvider);
  const { note, answerTo, ...card } = useCardPrompts(item);
  const prompts = [...card.prompts, ...card.former];
  const [selected, select] = useState(startKey);
  const keep = useSetAtom(keepAsPrompt);
  const shuffle = useShuffle();
  const isRunning = useAtomValue(runningKeyProvider) !== undefined;
  const prompt = prompts.find((each) => promptKey(each) === selected) ?? prompts[0];
  if (!prompt) return null;

  const about = { note, prompt };
  const saveToTemplates = async () => {
    const id = `prompt_${note.notetype.id}_${clock.now()}`;
    const outcome = await keep({
      prompt: { ...prompt, id, showPosition: "both", sortOrder: undefined, createdAt: undefined },
      notetypeId: note.notetype.id,
      formerName: prompt.name,
    });
    if (!outcome.ok) return AppToast.error(outcome.error);
    select(id);
    AppToast.showSuccess(texts.savedPrompt(prompt.name));
  };
  const selectShuffled = async () => {
    const place = chatPlaceOf(about);
    const lastRun = store.get(lastRunProvider);
    const [first] = await shuffle.start(note, card.prompts);
    // If the learner has written or asked something meanwhile, they stay there: each prompt has its own field.
    const isAsking = store.get(followUpDraftProvider(place)) !== "" || store.get(lastRunProvider) !== lastRun;
    if (isAsking) select(place.promptKey);
    else if (first) select(promptKey({ ...first, id: "", isSuggested: true }));
  };
  return (
    <Sheet
      title={
        <span className="flex items-center gap-2">
          <AiIcon className="shrink-0 text-brand" />
          {say(texts.expansion)}
        </span>
      }
      actions={
        <>
          {prompt.isSuggested && (
            <IconButton
              icon={<BookmarkIcon />}
              label={say(texts.saveTemplate)}
              // The answer would be stored under the suggestion, where the saved prompt does not find it.
              disabled={isRunning}
              onClick={saveToTemplates}
            />
          )}
          <IconButton
            icon={<TuneIcon />}
            label={say(texts.custom)}
            onClick={() =>
              navigator.push(aiPromptListPage, { notetypeId: note.notetype.id, noteId: note.id })
            }
          />
        </>
      }
      footer={<FollowUpField key={promptKey(prompt)} about={about} />}
    >
      <NoteAiStatus noteId={note.id} />
      {shuffle.isBusy ? (
        <p role="status" className="mb-2.5 flex min-h-11 items-center gap-2 text-muted text-sm">
          <Spinner />
          {say(texts.thinkingPrompts)}
        </p>
      ) : (
        <ChipRow className="mb-2.5">
          {prompts.map((each) => (
            <ChoiceChip
              key={promptKey(each)}
              icon={!each.isSuggested && each.promptTemplate && <PromptIcon className="text-base" />}
              selected={each === prompt}
              onTap={() => select(promptKey(each))}
            >
              {each.name}
            </ChoiceChip>
          ))}
        </ChipRow>
      )}
      {prompt.promptTemplate && (
        <RunButtons about={about} isAnswered={!!answerTo(prompt)}>
          {card.prompts.every(({ isSuggested }) => isSuggested) && (
            <Button
              kind="secondary"
              busy={shuffle.isBusy}
              className="shrink-0 px-3"
              icon={<ShuffleIcon />}
              onClick={selectShuffled}
            >
              {say(texts.shuffle)}
            </Button>
          )}
        </RunButtons>
      )}
      <Answer about={about} answer={answerTo(prompt)} />
      <AiChat about={about} />
      {/* Keeps the footer at the bottom of the sheet, even if there is little text. */}
      <span className="flex-1" />
    </Sheet>
  );
}

type About = Parameters<typeof chatPlaceOf>[0];

function RunButtons({
  about,
  isAnswered,
  children,
}: {
  about: About;
  isAnswered: boolean;
  children: ReactNode;
}) {
  const say = useText();
  const run = useSetAtom(runPrompt);
  const running = useRunAt(chatPlaceOf(about), "answer");
  return (
    <div className="mb-3 flex flex-wrap gap-2">
      {running ? (
        <Button
          kind="secondary"
          className="grow"
          icon={<StopIcon className="text-lg" />}
          onClick={running.stop}
        >
          {say(texts.stop)}
        </Button>
      ) : (
        <Button
          kind={isAnswered ? "secondary" : "primary"}
          className="grow whitespace-nowrap px-2"
          icon={isAnswered ? <AgainIcon className="shrink-0 text-lg" /> : <PlayIcon className="text-lg" />}
          onClick={() => run(about)}
        >
          {say(isAnswered ? texts.regenerate : texts.generate)}
          <PriceTag gems={aiPrices.answer} />
        </Button>
      )}
      {children}
    </div>
  );
}

function Answer({
  about,
  answer,
}: {
  about: About;
  answer: ReturnType<ReturnType<typeof useCardPrompts>["answerTo"]>;
}) {
  const say = useText();
  const language = useLanguage();
  const { run, failure, answerText, isGrowing } = useAnswerAt(chatPlaceOf(about), answer?.content);
  const card = useRef<HTMLDivElement & HTMLButtonElement>(null);
  const isWriting = !!run;
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs when an answer starts or ends
  useEffect(() => showWhole(card.current), [isWriting]);
  const time =
    answer &&
    new Date(answer.updatedAt).toLocaleString(language, { dateStyle: "medium", timeStyle: "short" });
  return (
    <>
      {failure && !run && (
        <p role="alert" className="mb-3 rounded-2xl bg-danger-soft px-4 py-2.5 text-danger text-sm">
          {say(failure)}
        </p>
      )}
      {(answer || run) && (
        <Card ref={card}>
          <header className="mb-2 flex items-center gap-2 text-muted text-xs">
            <h3 className="min-w-0 flex-1 font-bold text-ink text-sm">{about.prompt.name}</h3>
            {run ? (
              <>
                <Spinner />
                {say(aiTexts.writing)}
              </>
            ) : (
              time
            )}
          </header>
          {answerText && <ExpansionText isGrowing={isGrowing}>{answerText}</ExpansionText>}
        </Card>
      )}
    </>
  );
}

/** Scrolls up an answer that starts too far down to be read, as with large text on a small phone. */
function showWhole(answer: HTMLElement | null) {
  const scroller = scrollerOf(answer);
  if (!answer || !scroller) return;
  const top = answer.getBoundingClientRect().top - scroller.getBoundingClientRect().top;
  if (top > scroller.clientHeight * 0.4) scroller.scrollBy({ top: top - 16 });
}

/** Replaces the suggested prompts with new ones. This is free, and runs none of them. */
function useShuffle() {
  const ready = useSetAtom(readyForAi);
  const ask = useSetAtom(askForSuggestions);
  const replace = useSetAtom(replaceSuggestions);
  const language = useLanguage();
  const [isBusy, setBusy] = useState(false);
  const start = async ({ notetype, texts: sample }: About["note"], prompts: readonly AiPrompt[]) => {
    if (isBusy || !(await ready(texts.login))) return [];
    setBusy(true);
    try {
      const current = prompts.map((prompt) => ({ ...prompt, description: "" }));
      const { suggestions } = await ask({ notetype, sample, current });
      if (suggestions.length === 0) AppToast.info(texts.noSuggestions);
      const outcome = await replace({ notetypeId: notetype.id, language, suggestions });
      if (outcome.ok) return suggestions;
      AppToast.error(outcome.error);
    } catch (error) {
      const { zh, en } = cleanAiErrorMessage(error);
      AppToast.error({ zh: texts.suggestFailed(zh).zh, en: texts.suggestFailed(en).en });
    } finally {
      setBusy(false);
    }
    return [];
  };
  return { isBusy, start };
}
