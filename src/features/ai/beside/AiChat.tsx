import { useEffect, useRef, useState } from "react";
import SendIcon from "~icons/material-symbols/arrow-upward-rounded";
import AiIcon from "~icons/material-symbols/auto-awesome-rounded";
import CopyIcon from "~icons/material-symbols/content-copy-outline-rounded";
import AdoptIcon from "~icons/material-symbols/push-pin-outline";
import AgainIcon from "~icons/material-symbols/refresh-rounded";
import StopIcon from "~icons/material-symbols/stop-circle-outline-rounded";
import { collectionWrite } from "../../../core/db/collectionWrite";
import { aiPrices } from "../../../core/net/contract/prices";
import { atom, useAtom, useAtomValue, useSetAtom } from "../../../core/state/atom";
import { atomFamily } from "../../../core/state/atomFamily";
import { classes } from "../../../core/ui/classes";
import { copyText } from "../../../core/ui/copyText";
import { scrollerOf } from "../../../core/ui/scrollerOf";
import { showOutcome } from "../../../core/ui/showOutcome";
import { useText } from "../../../core/ui/useText";
import { Button, Spinner } from "../../../core/ui/widgets/Button";
import { IconButton } from "../../../core/ui/widgets/IconButton";
import { TextField } from "../../../core/ui/widgets/TextField";
import { ExpansionText } from "../ExpansionText";
import { GemPrice } from "../GemPrice";
import { type AiChatMessage, type ChatPlace, chatMessagesProvider } from "./AiChatRepository";
import { aiFailuresProvider, aiRunProvider, useRunAt } from "./aiRuns";
import { chatPlaceOf, type PromptOnNote, sendFollowUp } from "./askAboutNote";
import { NoteAiExpansionRepository } from "./NoteAiExpansionRepository";
import { texts } from "./texts";

const saveExpansion = collectionWrite(NoteAiExpansionRepository.saveExpansion);

/** The chat about an answer: the learner's questions and the AI's replies. */
export function AiChat({ about }: { about: PromptOnNote }) {
  const say = useText();
  const place = chatPlaceOf(about);
  const { data: stored } = useAtomValue(chatMessagesProvider(place));
  const messages = stored ?? [];
  const failure = useAtomValue(aiFailuresProvider)(place, "reply");
  const run = useRunAt(place, "reply");
  const ask = useSetAtom(sendFollowUp);
  // Long replies are collapsed, except the one that the learner was reading while it grew.
  const [lastRunText, setLastRunText] = useState("");
  if (run?.text && run.text !== lastRunText) setLastRunText(run.text);
  const end = useFollowedEnd(
    stored && `${stored.length} ${run?.text.length ?? 0} ${failure?.zh}`,
    messages.filter(({ role }) => role === "user").length,
  );
  const isUnanswered = !run && messages.at(-1)?.role === "user";
  if (messages.length === 0) return null;
  return (
    <section className="mt-4 flex flex-col gap-3">
      {messages.map((message) =>
        message.role === "user" ? (
          <p
            key={message.id}
            data-selectable
            className="ml-12 self-end whitespace-pre-wrap rounded-2xl rounded-br-md bg-brand px-3.5 py-2 text-on-brand text-sm"
          >
            {message.content}
          </p>
        ) : (
          <AiMessage
            key={message.id}
            message={message}
            about={about}
            isExpanded={message.content === lastRunText}
          />
        ),
      )}
      {run && (
        <Bubble>
          {run.text && <ExpansionText isGrowing>{run.text}</ExpansionText>}
          <p className="flex items-center gap-2 text-muted text-xs">
            <Spinner />
            {say(run.text ? texts.typing : texts.answering)}
          </p>
        </Bubble>
      )}
      {isUnanswered && (
        <div className="flex flex-col items-start gap-1">
          {failure && (
            <p role="alert" className="text-danger text-sm">
              {say(failure)}
            </p>
          )}
          <Button kind="secondary" icon={<AgainIcon />} onClick={() => ask(about)}>
            {say(texts.askAgain)}
            <GemPrice gems={aiPrices.answer} />
          </Button>
        </div>
      )}
      <span ref={end} />
    </section>
  );
}

/**
 * Keeps the end of a growing chat in sight until the learner scrolls up. Their next question scrolls down
 * again. A stored chat opens at its start.
 */
function useFollowedEnd(state: string | undefined, questions: number) {
  const end = useRef<HTMLSpanElement>(null);
  const last = useRef({ state, questions, top: 0, isFollowed: true });
  useEffect(() => {
    const before = last.current;
    if (before.state === state) return;
    const scroller = scrollerOf(end.current);
    const top = scroller?.scrollTop ?? 0;
    const isFollowed = before.questions !== questions || (before.isFollowed && top >= before.top);
    last.current = { state, questions, top, isFollowed };
    if (isFollowed && before.state !== undefined)
      scroller?.scrollTo({ top: scroller.scrollHeight, behavior: "smooth" });
  }, [state, questions]);
  return end;
}

function Bubble({ children }: { children: React.ReactNode }) {
  return (
    <div className="flex items-start gap-2">
      <AiIcon className="mt-2.5 shrink-0 text-brand text-lg" />
      <div className="min-w-0 flex-1 rounded-2xl rounded-tl-md bg-raised/60 px-3.5 py-2.5">{children}</div>
    </div>
  );
}

const isLong = (text: string) => text.length > 200 || text.split("\n").length > 5;

const toolLook = "px-2 text-muted text-xs";

interface AiMessageProps {
  message: AiChatMessage;
  about: PromptOnNote;
  isExpanded: boolean;
}

function AiMessage({ message: { content }, about, isExpanded }: AiMessageProps) {
  const say = useText();
  const [isWhole, setWhole] = useState(isExpanded || !isLong(content));
  const save = useSetAtom(saveExpansion);
  const adopt = async () => {
    const { noteId, promptKey } = chatPlaceOf(about);
    const { name, tone } = about.prompt;
    const outcome = await save({ noteId, promptId: promptKey, promptName: name, tone, content });
    showOutcome(outcome, texts.adopted);
  };
  return (
    <Bubble>
      <div
        className={classes(
          !isWhole && "max-h-[5.625rem] overflow-hidden [mask-image:linear-gradient(#000_55%,transparent)]",
        )}
      >
        <ExpansionText>{content}</ExpansionText>
      </div>
      {!isWhole && (
        <button
          type="button"
          onClick={() => setWhole(true)}
          className="min-h-11 w-full font-bold text-brand text-sm"
        >
          {say(texts.showAll)}
        </button>
      )}
      <div className="-mr-2 -mb-1.5 flex flex-wrap justify-end">
        <Button
          kind="quiet"
          className={toolLook}
          icon={<CopyIcon className="text-base" />}
          onClick={() => copyText(content, texts.copied)}
        >
          {say(texts.copy)}
        </Button>
        {/* Replaces an answer that was paid for, so an icon alone would be unclear. */}
        <Button kind="quiet" className={toolLook} icon={<AdoptIcon className="text-base" />} onClick={adopt}>
          {say(texts.adopt)}
        </Button>
      </div>
    </Bubble>
  );
}

/** Unsent text. It survives if the learner closes the sheet by accident. */
export const followUpDraftProvider = atomFamily((_place: ChatPlace) => atom(""));

/** Sends follow-up questions. The text stays in the field until it is sent. */
export function FollowUpField({ about }: { about: PromptOnNote }) {
  const say = useText();
  const ask = useSetAtom(sendFollowUp);
  const run = useAtomValue(aiRunProvider);
  const place = chatPlaceOf(about);
  const reply = useRunAt(place, "reply");
  const [text, setText] = useAtom(followUpDraftProvider(place));
  const isSending = useRef(false);
  const send = async () => {
    const question = text.trim();
    if (!question || run || isSending.current) return;
    isSending.current = true;
    if (await ask({ ...about, text: question })) setText("");
    isSending.current = false;
  };
  return (
    <div className="w-full">
      <TextField
        aria-label={say(texts.followUp)}
        placeholder={say(texts.followUp)}
        onSend={send}
        value={text}
        onChange={setText}
        className="pr-24"
        action={
          <span className="flex items-center">
            {reply ? (
              <IconButton
                icon={<StopIcon />}
                label={say(texts.stop)}
                onClick={reply.stop}
                className="text-brand"
              />
            ) : (
              <>
                <GemPrice gems={aiPrices.answer} />
                <IconButton
                  icon={<SendIcon />}
                  label={say(texts.send)}
                  onClick={send}
                  disabled={!text.trim() || !!run}
                  className="text-brand"
                />
              </>
            )}
          </span>
        }
      />
    </div>
  );
}
