import { useEffect, useRef, useState } from "react";
import SendIcon from "~icons/material-symbols/arrow-upward-rounded";
import AiIcon from "~icons/material-symbols/auto-awesome-rounded";
import SaveIcon from "~icons/material-symbols/bookmark-add-outline-rounded";
import AgainIcon from "~icons/material-symbols/refresh-rounded";
import { collectionWrite } from "../../../core/db/collectionWrite";
import type { NoteId, NotetypeId } from "../../../core/db/ids";
import type { AnkiNotetype } from "../../../core/db/notetypes/AnkiNotetype";
import { notetypeListProvider } from "../../../core/db/notetypes/notetypeListProvider";
import { useAtomValue, useSetAtom } from "../../../core/state/atom";
import type { Text } from "../../../core/text/Text";
import { AppToast } from "../../../core/ui/AppToast";
import { classes } from "../../../core/ui/classes";
import { Page } from "../../../core/ui/navigator/Page";
import { useClosePage } from "../../../core/ui/navigator/useClosePage";
import { useOnOpen } from "../../../core/ui/useOnOpen";
import { useText } from "../../../core/ui/useText";
import { Button, Spinner } from "../../../core/ui/widgets/Button";
import { Chip } from "../../../core/ui/widgets/Chip";
import { EmptyState } from "../../../core/ui/widgets/EmptyState";
import { IconButton } from "../../../core/ui/widgets/IconButton";
import { LoadedView } from "../../../core/ui/widgets/LoadedView";
import { ListSkeleton } from "../../../core/ui/widgets/Skeleton";
import { TextField } from "../../../core/ui/widgets/TextField";
import { notetypeDisplayName } from "../../notetypes/notetypeDisplayName";
import type { AiNote } from "../AiNote";
import { cleanAiErrorMessage } from "../explainAiFailure";
import { readyForAi } from "../readyForAi";
import { askForSuggestions } from "./askForSuggestions";
import { ProposalCard } from "./ProposalCard";
import { type Proposal, saveProposals, toProposal } from "./proposals";
import { sampleNoteProvider } from "./sampleNoteProvider";
import { texts } from "./texts";

const save = collectionWrite(saveProposals);

interface AiPromptAssistantPageProps {
  notetypeId: NotetypeId;
  noteId?: NoteId;
}

/** Suggests prompts for a note type. The learner can try, edit and save them, or ask for changes. */
export function AiPromptAssistantPage({ notetypeId, noteId }: AiPromptAssistantPageProps) {
  const { data: notetypes } = useAtomValue(notetypeListProvider);
  const notetype = notetypes?.find(({ id }) => id === notetypeId);
  return (
    <LoadedView of={sampleNoteProvider({ notetypeId, noteId })}>
      {({ note }) => notetype && <Assistant notetype={notetype} note={note} />}
    </LoadedView>
  );
}

interface AssistantChatEntry {
  readonly text: Text | string;
  readonly isFromAssistant: boolean;
}

interface AssistantProps {
  notetype: AnkiNotetype;
  /** The note to try prompts on. `undefined` if there is none of this type. */
  note: AiNote | undefined;
}

function Assistant({ notetype, note }: AssistantProps) {
  const say = useText();
  const close = useClosePage<boolean>();
  const store = useSetAtom(save);
  const [isSaving, setSaving] = useState(false);
  const [instructionText, setInstructionText] = useState("");
  const { proposals, chat, isLoading, error, fetchSuggestions, sendInstruction, change } = useProposals({
    notetype,
    note,
  });
  const name = say(notetypeDisplayName(notetype));
  const end = useRef<HTMLSpanElement>(null);
  const shownEntries = useRef(0);
  useEffect(() => {
    // The effect also runs when the page is uncovered again.
    if (chat.length > shownEntries.current) end.current?.scrollIntoView({ behavior: "smooth", block: "end" });
    shownEntries.current = chat.length;
  }, [chat.length]);

  const send = async () => {
    const instruction = instructionText.trim();
    if (!instruction || isLoading) return;
    setInstructionText("");
    await sendInstruction(instruction);
  };
  const saveToNotetype = async () => {
    const selected = proposals.filter(({ isSelected }) => isSelected);
    if (selected.length === 0) return AppToast.info(texts.keepOne);
    setSaving(true);
    const outcome = await store({ notetypeId: notetype.id, proposals: selected });
    setSaving(false);
    if (!outcome.ok) return AppToast.error(outcome.error);
    AppToast.showSuccess(texts.savedTo(selected.length, name));
    close(true);
  };
  return (
    <Page
      title={say(texts.assistant)}
      footer={
        <div className="flex flex-col gap-2">
          <TextField
            aria-label={say(texts.wish)}
            placeholder={say(texts.wish)}
            onSend={send}
            value={instructionText}
            onChange={setInstructionText}
            action={
              <IconButton
                icon={<SendIcon />}
                label={say(texts.send)}
                disabled={!instructionText.trim() || isLoading}
                onClick={send}
                className="text-brand"
              />
            }
          />
          <Button
            wide
            busy={isSaving}
            disabled={proposals.length === 0}
            icon={<SaveIcon />}
            onClick={saveToNotetype}
          >
            {say(texts.saveToNotetype)}
          </Button>
        </div>
      }
    >
      <div className="mb-3 flex items-center gap-2 px-1">
        <p className="min-w-0 flex-1 font-bold text-base">{say(texts.proposedFor(name))}</p>
        <Chip tone="brand">{say(isLoading ? texts.proposing : texts.proposalCount(proposals.length))}</Chip>
        <Button
          kind="quiet"
          disabled={isLoading}
          icon={<AgainIcon />}
          onClick={fetchSuggestions}
          className="px-2 text-brand"
        >
          {say(texts.others)}
        </Button>
      </div>
      {isLoading && proposals.length === 0 ? (
        <ListSkeleton />
      ) : proposals.length === 0 ? (
        <EmptyState icon={<AiIcon />} title={say(error ?? texts.noProposals)} />
      ) : (
        <div className="flex flex-col gap-2.5">
          {proposals.map((proposal, index) => (
            <ProposalCard
              // A changed template gets a new card, because the old trial does not belong to it.
              key={`${proposal.promptTemplate} ${index}`}
              proposal={proposal}
              notetype={notetype}
              note={note}
              onChange={(part) => change(index, part)}
            />
          ))}
        </div>
      )}
      <div role="log">
        {chat.length > 0 && (
          <div className="mt-4 flex flex-col gap-2 border-line/60 border-t pt-4 text-sm">
            {chat.map(({ text, isFromAssistant }, index) => (
              <p
                key={`${index}`}
                className={classes(
                  "max-w-[85%] rounded-2xl px-3.5 py-2",
                  isFromAssistant ? "self-start bg-raised" : "self-end bg-brand text-on-brand",
                )}
              >
                {typeof text === "string" ? text : say(text)}
              </p>
            ))}
            {isLoading && <Spinner />}
          </div>
        )}
      </div>
      <span ref={end} />
    </Page>
  );
}

/** The suggested prompts, and the chat about them. */
function useProposals({ notetype, note }: AssistantProps) {
  const ready = useSetAtom(readyForAi);
  const ask = useSetAtom(askForSuggestions);
  const [proposals, setProposals] = useState<readonly Proposal[]>([]);
  const [chat, setChat] = useState<readonly AssistantChatEntry[]>([]);
  const [isLoading, setLoading] = useState(false);
  const [error, setError] = useState<Text>();
  const addToChat = (entry: AssistantChatEntry) => setChat((before) => [...before, entry]);
  const request = { notetype, sample: note?.texts ?? new Map<string, string>() };

  const fetchSuggestions = async () => {
    setError(undefined);
    if (!(await ready(texts.login))) return;
    setLoading(true);
    try {
      const { suggestions } = await ask({ ...request, current: proposals.map(asSuggestion) });
      if (suggestions.length > 0) setProposals(suggestions.map(toProposal));
      setChat([]);
    } catch (failure) {
      setError(cleanAiErrorMessage(failure));
      if (proposals.length > 0) AppToast.error(cleanAiErrorMessage(failure));
    }
    setLoading(false);
  };
  const sendInstruction = async (instruction: string) => {
    if (!(await ready(texts.login))) return;
    addToChat({ text: instruction, isFromAssistant: false });
    setLoading(true);
    try {
      const { suggestions, reply } = await ask({
        ...request,
        instruction,
        current: proposals.map(asSuggestion),
      });
      if (suggestions.length > 0) setProposals(suggestions.map(toProposal));
      addToChat({ text: reply || texts.adjusted(suggestions.length), isFromAssistant: true });
    } catch (failure) {
      const { zh, en } = cleanAiErrorMessage(failure);
      addToChat({
        text: { zh: texts.adjustFailed(zh).zh, en: texts.adjustFailed(en).en },
        isFromAssistant: true,
      });
    }
    setLoading(false);
  };
  useOnOpen(fetchSuggestions);
  return {
    proposals,
    chat,
    isLoading,
    error,
    fetchSuggestions,
    sendInstruction,
    change: (index: number, part: Partial<Proposal>) =>
      setProposals((before) => before.with(index, { ...before[index]!, ...part })),
  };
}

const asSuggestion = ({ name, promptTemplate, type, tone, description }: Proposal) => ({
  name,
  promptTemplate,
  type,
  tone,
  description,
});
