import { useRef, useState } from "react";
import CloseIcon from "~icons/material-symbols/close-rounded";
import ErrorIcon from "~icons/material-symbols/error-outline-rounded";
import BulbIcon from "~icons/material-symbols/lightbulb-outline-rounded";
import OpenIcon from "~icons/material-symbols/open-in-full-rounded";
import AgainIcon from "~icons/material-symbols/refresh-rounded";
import StopIcon from "~icons/material-symbols/stop-circle-outline-rounded";
import DoneIcon from "~icons/material-symbols/task-alt-rounded";
import { aiPrices } from "../../../core/net/contract/prices";
import { useAtomValue, useSetAtom } from "../../../core/state/atom";
import { commonTexts } from "../../../core/ui/commonTexts";
import { blockDoubleTap } from "../../../core/ui/doubleTap";
import { fadeCutEnd } from "../../../core/ui/fadeCutEnd";
import { useNavigator } from "../../../core/ui/navigator/navigatorProvider";
import { useText } from "../../../core/ui/useText";
import { Spinner } from "../../../core/ui/widgets/Button";
import { ChipRow, ChoiceChip } from "../../../core/ui/widgets/Chip";
import { IconButton } from "../../../core/ui/widgets/IconButton";
import type { DailyCardItem } from "../../cards/DailyCardItem";
import { hasWords } from "../AiNote";
import { ExpansionText } from "../ExpansionText";
import { GemPrice } from "../GemPrice";
import { type AiPrompt, promptKey } from "../prompts/AiPromptRepository";
import { texts as aiTexts } from "../texts";
import { runKey, runningKeyProvider, useAnswerAt } from "./aiRuns";
import { chatPlaceOf, runPrompt } from "./askAboutNote";
import { visibleCardPrompts } from "./cardPrompts";
import { NoteAiStatus } from "./NoteAiStatus";
import { showAiExpansion } from "./showAiExpansion";
import { texts } from "./texts";
import { useAutomaticPrompt } from "./useAutomaticPrompt";
import { useCardPrompts } from "./useCardPrompts";

interface KnowledgePointPanelProps {
  item: DailyCardItem;
  isBack: boolean;
}

/**
 * The prompts for the current card. One tap runs one: the AI explains the card, gives an example or asks a
 * question. Needs a `key` for each card, so that an open answer closes with its card.
 */
export function KnowledgePointPanel({ item, isBack }: KnowledgePointPanelProps) {
  const say = useText();
  const navigator = useNavigator();
  const card = useCardPrompts(item);
  const { note, answerTo } = card;
  const prompts = [...visibleCardPrompts(card.prompts, isBack), ...card.former];
  const [openKey, setOpenKey] = useState<string>();
  const run = useSetAtom(runPrompt);
  const running = useAtomValue(runningKeyProvider);
  const hasChosen = useRef(false);
  const select = (key: string | undefined) => {
    hasChosen.current = true;
    setOpenKey(key);
  };
  useAutomaticPrompt({ ...card, prompts }, hasChosen, setOpenKey);
  const answerPlace = useRef<HTMLDivElement>(null);
  const open = (key: string) => {
    const hasRoom = answerPlace.current?.getClientRects().length;
    if (!hasRoom) return void showAiExpansion(navigator, { item, promptKey: key });
    select(key);
    // The second tap of a double tap would close the answer.
    blockDoubleTap();
  };

  const openPrompt = prompts.find((prompt) => promptKey(prompt) === openKey);
  if (!hasWords(note)) return null;
  // Reserves the height, so that the card does not jump once the prompts are loaded.
  if (card.prompts.length === 0) return <div className="h-10 shrink-0" />;
  if (prompts.length === 0) return null;
  return (
    <section aria-label={say(texts.keyPoints)} className="flex min-h-0 flex-col">
      <NoteAiStatus noteId={note.id} />
      {/* Hidden if there is too little height to read an answer. `open` shows it in a sheet then. */}
      <div ref={answerPlace} className="flex min-h-0 flex-col [@container(max-height:28rem)]:hidden">
        {openPrompt && (
          <OpenAnswer
            key={promptKey(openPrompt)}
            item={item}
            prompt={openPrompt}
            card={card}
            onAgain={() => run({ note, prompt: openPrompt })}
            onClose={() => {
              // For keyboards and screen readers: the button that closes the answer disappears with it.
              answerPlace.current?.nextElementSibling
                ?.querySelector<HTMLElement>("[aria-pressed=true]")
                ?.focus();
              select(undefined);
            }}
          />
        )}
      </div>
      <ChipRow label={say(texts.keyPoints)} className="shrink-0 items-center">
        <BulbIcon className="shrink-0 text-amber text-xl" />
        {prompts.map((prompt) => {
          const key = promptKey(prompt);
          const isAnswered = !!answerTo(prompt);
          const isRunning = running === runKey(chatPlaceOf({ note, prompt }), "answer");
          return (
            <ChoiceChip
              key={key}
              selected={prompt === openPrompt}
              onTap={async () => {
                const isThere = isAnswered || isRunning;
                if (isThere && prompt === openPrompt && answerPlace.current?.clientHeight)
                  return select(undefined);
                if (isThere || (card.isLoaded && (await run({ note, prompt })))) open(key);
              }}
            >
              {prompt.name}
              {isRunning ? (
                <Spinner />
              ) : isAnswered ? (
                <DoneIcon className="text-success" />
              ) : (
                <GemPrice gems={aiPrices.answer} />
              )}
            </ChoiceChip>
          );
        })}
      </ChipRow>
    </section>
  );
}

interface OpenAnswerProps {
  item: DailyCardItem;
  prompt: AiPrompt;
  card: ReturnType<typeof useCardPrompts>;
  onAgain: () => void;
  onClose: () => void;
}

function OpenAnswer({ item, prompt, card, onAgain, onClose }: OpenAnswerProps) {
  const say = useText();
  const navigator = useNavigator();
  const place = chatPlaceOf({ note: card.note, prompt });
  const { run, failure, answerText, isGrowing } = useAnswerAt(place, card.answerTo(prompt)?.content);
  return (
    <div
      data-open-answer
      className="mb-1.5 flex min-h-0 flex-col rounded-[1.25rem] border border-line/60 bg-surface shadow-card"
    >
      <header className="flex min-h-11 shrink-0 items-center pr-1 pl-4">
        <h2 className="line-clamp-2 min-w-0 flex-1 font-bold text-sm">{prompt.name}</h2>
        {run ? (
          <IconButton icon={<StopIcon />} label={say(texts.stop)} onClick={run.stop} className={small} />
        ) : (
          prompt.promptTemplate && (
            <button
              type="button"
              aria-label={`${say(answerText ? texts.regenerate : texts.generate)} · ${say(aiTexts.price(aiPrices.answer))}`}
              onClick={onAgain}
              className="flex min-h-11 items-center gap-0.5 rounded-full px-2 text-muted active:bg-raised"
            >
              <AgainIcon className="text-lg" />
              <GemPrice gems={aiPrices.answer} />
            </button>
          )
        )}
        <IconButton
          icon={<OpenIcon />}
          label={say(texts.openAll)}
          onClick={() => showAiExpansion(navigator, { item, promptKey: place.promptKey })}
          className={small}
        />
        <IconButton icon={<CloseIcon />} label={say(commonTexts.close)} onClick={onClose} className={small} />
      </header>
      <div ref={fadeCutEnd} className="max-h-[min(36dvh,20rem)] overflow-y-auto overscroll-contain px-4 pb-3">
        <div>
          {failure && !run && (
            <p role="alert" className="mb-2 flex items-start gap-1.5 text-danger text-sm">
              <ErrorIcon className="mt-0.5 shrink-0" />
              {say(failure)}
            </p>
          )}
          {answerText ? (
            <ExpansionText isGrowing={isGrowing}>{answerText}</ExpansionText>
          ) : (
            !failure && (
              <p className="flex items-center gap-2 py-2 text-muted text-sm">
                {run && <Spinner />}
                {say(run ? texts.thinking : texts.noContent)}
              </p>
            )
          )}
        </div>
      </div>
    </div>
  );
}

const small = "text-lg text-muted";
