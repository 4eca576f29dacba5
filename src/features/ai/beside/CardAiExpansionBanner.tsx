import AiIcon from "~icons/material-symbols/auto-awesome-rounded";
import DoneIcon from "~icons/material-symbols/task-alt-rounded";
import TuneIcon from "~icons/material-symbols/tune-rounded";
import { aiPrices } from "../../../core/net/contract/prices";
import { hasAiProvider } from "../../../core/net/hasAiProvider";
import { useAtomValue, useSetAtom } from "../../../core/state/atom";
import { useNavigator } from "../../../core/ui/navigator/navigatorProvider";
import { useText } from "../../../core/ui/useText";
import { Spinner } from "../../../core/ui/widgets/Button";
import { Chip } from "../../../core/ui/widgets/Chip";
import { IconButton } from "../../../core/ui/widgets/IconButton";
import { RowGroup } from "../../../core/ui/widgets/Row";
import type { DailyCardItem } from "../../cards/DailyCardItem";
import { hasWords } from "../AiNote";
import { GemPrice } from "../GemPrice";
import { type AiPrompt, promptKey } from "../prompts/AiPromptRepository";
import { aiPromptListPage } from "../prompts/pages";
import { runKey, runningKeyProvider } from "./aiRuns";
import { chatPlaceOf, runPrompt } from "./askAboutNote";
import { visibleCardPrompts } from "./cardPrompts";
import { answerPreview, previewText } from "./previewText";
import { showAiExpansion } from "./showAiExpansion";
import { texts } from "./texts";
import { useAutomaticPrompt } from "./useAutomaticPrompt";
import { useCardPrompts } from "./useCardPrompts";

interface CardAiExpansionBannerProps {
  item: DailyCardItem;
  isBack: boolean;
}

/** Lists the prompts for a card, with their answers. Renders nothing if the server has no AI. */
export function CardAiExpansionBanner(props: CardAiExpansionBannerProps) {
  return useAtomValue(hasAiProvider) ? <Prompts key={props.item.note.id} {...props} /> : null;
}

function Prompts({ item, isBack }: CardAiExpansionBannerProps) {
  const say = useText();
  const navigator = useNavigator();
  const run = useSetAtom(runPrompt);
  const running = useAtomValue(runningKeyProvider);
  const card = useCardPrompts(item);
  const { note, answerTo, isLoaded } = card;
  const prompts = [...visibleCardPrompts(card.prompts, isBack), ...card.former];
  // Passes no `open`, because the list already previews the answer.
  useAutomaticPrompt({ ...card, prompts });
  if (!isLoaded || prompts.length === 0 || !hasWords(note)) return null;
  const isRunning = (prompt: AiPrompt) => running === runKey(chatPlaceOf({ note, prompt }), "answer");
  const open = async (prompt: AiPrompt) => {
    if (answerTo(prompt) || isRunning(prompt) || (await run({ note, prompt })))
      await showAiExpansion(navigator, { item, promptKey: promptKey(prompt) });
  };
  return (
    <section className="-mb-5">
      <div className="mb-1 flex items-center gap-2 px-1">
        <h2 className="font-bold text-base">{say(texts.keyPoints)}</h2>
        <span className="flex min-w-0 flex-1">
          <Chip tone={prompts[0]?.isSuggested ? "brand" : "success"}>
            {say(prompts[0]?.isSuggested ? texts.aiSmart : texts.custom)}
          </Chip>
        </span>
        <IconButton
          icon={<TuneIcon />}
          label={say(texts.custom)}
          onClick={() => navigator.push(aiPromptListPage, { notetypeId: note.notetype.id, noteId: note.id })}
          className="text-muted"
        />
      </div>
      <RowGroup>
        {prompts.map((prompt) => {
          const answer = answerTo(prompt);
          return (
            <button
              key={promptKey(prompt)}
              type="button"
              onClick={() => open(prompt)}
              className="flex w-full items-start gap-3 px-4 py-3 text-left transition-colors active:bg-raised"
            >
              <AiIcon className="mt-0.5 shrink-0 text-brand text-xl" />
              <span className="min-w-0 flex-1">
                <span className="block font-semibold text-base">{prompt.name}</span>
                <span className="mt-0.5 line-clamp-2 text-muted text-sm">
                  {answer ? answerPreview(answer.content) : say(previewText(prompt, note))}
                </span>
              </span>
              {isRunning(prompt) ? (
                <span className="text-brand">
                  <Spinner />
                </span>
              ) : answer ? (
                <DoneIcon className="mt-0.5 shrink-0 text-success text-xl" />
              ) : (
                <span className="flex shrink-0 items-center gap-1 rounded-full bg-brand-soft px-2.5 py-1 font-semibold text-brand text-xs">
                  {say(texts.explore)}
                  <GemPrice gems={aiPrices.answer} />
                </span>
              )}
            </button>
          );
        })}
      </RowGroup>
    </section>
  );
}

/** A floating button on a card's page that opens all answers about the card. */
export function AiFloatingButton({ item }: { item: DailyCardItem }) {
  const say = useText();
  const navigator = useNavigator();
  if (!useAtomValue(hasAiProvider)) return null;
  return (
    <button
      type="button"
      aria-label={say(texts.expansion)}
      onClick={() => showAiExpansion(navigator, { item })}
      className="sticky bottom-4 z-10 flex size-14 items-center justify-center self-end rounded-full bg-brand text-2xl text-on-brand shadow-lg transition active:scale-92"
    >
      <AiIcon />
    </button>
  );
}
