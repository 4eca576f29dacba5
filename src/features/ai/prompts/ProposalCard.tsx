import { useEffect, useRef, useState } from "react";
import PlayIcon from "~icons/material-symbols/play-arrow-rounded";
import TuneIcon from "~icons/material-symbols/tune-rounded";
import type { AnkiNotetype } from "../../../core/db/notetypes/AnkiNotetype";
import { aiPrices } from "../../../core/net/contract/prices";
import { useSetAtom } from "../../../core/state/atom";
import type { Text } from "../../../core/text/Text";
import { AppToast } from "../../../core/ui/AppToast";
import { useNavigator } from "../../../core/ui/navigator/navigatorProvider";
import { useText } from "../../../core/ui/useText";
import { Button, Spinner } from "../../../core/ui/widgets/Button";
import { Tick } from "../../../core/ui/widgets/Tick";
import type { AiNote } from "../AiNote";
import { AiStatus } from "../AiStatus";
import { askAi } from "../askAi";
import { ExpansionText } from "../ExpansionText";
import { explainAiFailure } from "../explainAiFailure";
import { fillPromptPlaceholders } from "../fillPromptPlaceholders";
import { GemPrice } from "../GemPrice";
import { readyForAi } from "../readyForAi";
import { blankPrompt } from "./AiPromptRepository";
import { aiPromptEditorPage } from "./pages";
import type { Proposal } from "./proposals";
import { texts } from "./texts";

interface ProposalCardProps {
  proposal: Proposal;
  notetype: AnkiNotetype;
  note: AiNote | undefined;
  onChange: (part: Partial<Proposal>) => void;
}

/** A suggested prompt, to try, change or deselect. */
export function ProposalCard({ proposal, notetype, note, onChange }: ProposalCardProps) {
  const say = useText();
  const navigator = useNavigator();
  const { name, promptTemplate, description, isSelected, savedPrompt } = proposal;
  const trial = useTrial();
  const adjust = async () => {
    const prompt = { ...blankPrompt, targetId: `${notetype.id}`, showPosition: "both", name, promptTemplate };
    const editedPrompt = await navigator.push(aiPromptEditorPage, { prompt: savedPrompt ?? prompt });
    if (editedPrompt)
      onChange({
        name: editedPrompt.name,
        promptTemplate: editedPrompt.promptTemplate,
        savedPrompt: editedPrompt,
      });
  };
  const tryOut = () =>
    note ? trial.run(fillPromptPlaceholders(promptTemplate, note.texts)) : AppToast.info(texts.noCard);
  return (
    <div className="rounded-[1.25rem] border border-line/60 bg-surface shadow-card">
      <button
        type="button"
        aria-pressed={isSelected}
        onClick={() => onChange({ isSelected: !isSelected })}
        className="flex w-full items-start gap-3 px-4 pt-3.5 text-left"
      >
        <Tick isOn={isSelected} />
        <span className="min-w-0 flex-1">
          <span className="block font-bold text-base">{name}</span>
          {description && <span className="mt-0.5 line-clamp-2 text-muted text-sm">{description}</span>}
        </span>
      </button>
      <AiStatus run={trial.isRunning || trial.output ? { isDone: !trial.isRunning } : undefined} />
      {trial.isShown && (
        <div className="mx-4 mt-3 rounded-2xl bg-raised/60 px-3.5 py-2.5 text-sm">
          {trial.error ? (
            <p role="alert" className="text-danger">
              {say(trial.error)}
            </p>
          ) : trial.output ? (
            <>
              <p className="mb-1.5 flex items-center gap-2 text-muted text-xs">
                <span className="min-w-0 flex-1">{say(texts.trialResult)}</span>
                {trial.seconds !== undefined && say(texts.seconds(trial.seconds.toFixed(1)))}
              </p>
              <ExpansionText isGrowing={trial.isRunning}>{trial.output}</ExpansionText>
            </>
          ) : (
            <p className="flex items-center gap-2 text-muted">
              <Spinner />
              {say(texts.trying)}
            </p>
          )}
        </div>
      )}
      <div className="flex flex-wrap justify-end gap-1 px-2 py-1.5">
        {trial.isShown && !trial.isRunning && (
          <Button kind="quiet" onClick={trial.clear} className="px-3">
            {say(texts.collapse)}
          </Button>
        )}
        <Button
          kind="quiet"
          busy={trial.isRunning}
          icon={<PlayIcon />}
          onClick={tryOut}
          className="px-3 text-brand"
        >
          {say(texts.tryOut)}
          <GemPrice gems={aiPrices.answer} />
        </Button>
        <Button kind="quiet" icon={<TuneIcon />} onClick={adjust} className="px-3 text-brand">
          {say(texts.adjust)}
        </Button>
      </div>
    </div>
  );
}

/** Tries a suggested prompt on a note. The answer is not stored. */
function useTrial() {
  const ready = useSetAtom(readyForAi);
  const ask = useSetAtom(askAi);
  const explain = useSetAtom(explainAiFailure);
  const [state, setState] = useState<{
    isRunning?: boolean;
    output?: string;
    error?: Text;
    seconds?: number;
  }>({});
  const running = useRef<AbortController>(undefined);
  // Cancels the request when the page closes, so that the learner only pays for what they have read.
  useEffect(() => () => running.current?.abort(), []);
  const run = async (content: string) => {
    if (state.isRunning || !(await ready(texts.login))) return;
    running.current = new AbortController();
    const { signal } = running.current;
    const start = performance.now();
    setState({ isRunning: true });
    try {
      const output = await ask({
        messages: [{ role: "user", content }],
        onText: (text) => setState({ isRunning: true, output: text }),
        signal,
      });
      setState({ output, seconds: (performance.now() - start) / 1000 });
    } catch (error) {
      // The page may only be covered, for example by the editor. It shows no trial when it comes back.
      if (signal.aborted) return setState({});
      setState({ error: explain(error, { price: aiPrices.answer, retry: () => run(content) }) });
    }
  };
  return {
    ...state,
    isShown: !!(state.isRunning || state.output || state.error),
    clear: () => setState({}),
    run,
  };
}
