import { useEffect, useMemo, useRef, useState } from "react";
import ThumbDownIcon from "~icons/material-symbols/thumb-down-outline-rounded";
import ThumbUpIcon from "~icons/material-symbols/thumb-up-outline-rounded";
import type { FeedbackTicket } from "../../../core/net/contract/support";
import { loadedForAccount } from "../../../core/net/loadedForAccount";
import { useAtom, useAtomValue, useSetAtom } from "../../../core/state/atom";
import { errorText } from "../../../core/text/errorText";
import { localTime } from "../../../core/text/localTime";
import { AppToast } from "../../../core/ui/AppToast";
import { Page } from "../../../core/ui/navigator/Page";
import { useText } from "../../../core/ui/useText";
import { Button } from "../../../core/ui/widgets/Button";
import { Card } from "../../../core/ui/widgets/Card";
import { Chip } from "../../../core/ui/widgets/Chip";
import { LoadedView } from "../../../core/ui/widgets/LoadedView";
import { feedbackApiProvider } from "../FeedbackApi";
import { unreadNotificationCountProvider } from "../messages/NotificationApi";
import { ChatMessage } from "./ChatMessage";
import { feedbackStatusLabels, feedbackTypeLabels } from "./feedbackLabels";
import { ReplyBar } from "./ReplyBar";
import { texts } from "./texts";

const answeredStatuses = ["replied", "resolved", "closed"];

/** One ticket with its messages, and a question whether they helped. */
export function FeedbackTicketDetailPage({ id }: { id: number }) {
  const say = useText();
  const api = useAtomValue(feedbackApiProvider);
  const ticket = useMemo(() => loadedForAccount((_get, signal) => api.fetchDetail(id, signal)), [api, id]);
  const [{ data: loadedTicket }, reload] = useAtom(ticket);
  // The server marks messages about this ticket as read, so the number at the bell changes.
  const countUnread = useSetAtom(unreadNotificationCountProvider);
  useEffect(() => {
    if (loadedTicket) void countUnread();
  }, [loadedTicket, countUnread]);
  const [isRating, setRating] = useState(false);
  const scroll = useRef<HTMLDivElement>(null);

  const rate = async (satisfaction: 1 | 5) => {
    setRating(true);
    try {
      if (await api.rate(id, satisfaction)) {
        AppToast.showSuccess(texts.rated);
        await reload();
      } else AppToast.error(texts.notRated);
    } catch (error) {
      AppToast.error(texts.rateFailed(errorText(error)));
    }
    setRating(false);
  };

  const hasReplied = useRef(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the reply is at the end once the ticket has reloaded
  useEffect(() => {
    if (!hasReplied.current) return;
    hasReplied.current = false;
    scroll.current?.scrollTo({ top: scroll.current.scrollHeight, behavior: "smooth" });
  }, [loadedTicket]);
  const showReply = () => {
    hasReplied.current = true;
    void reload();
  };

  return (
    <Page
      title={say(texts.detailTitle)}
      scrollRef={scroll}
      footer={
        loadedTicket &&
        (loadedTicket.status === "closed" ? (
          <p className="py-2 text-center text-muted text-sm">{say(texts.closed)}</p>
        ) : (
          <ReplyBar
            ticketId={id}
            onSend={(reply) => api.reply({ ...reply, id })}
            uploadImages={(files) => api.uploadImages(files)}
            onSent={showReply}
          />
        ))
      }
    >
      <LoadedView of={ticket}>
        {(shown) => (
          <div className="flex flex-col gap-4">
            <TicketHead ticket={shown} />
            {shown.messages.length === 0 ? (
              <p className="py-6 text-center text-muted text-sm">{say(texts.noMessages)}</p>
            ) : (
              shown.messages.map((message) => <ChatMessage key={message.id} message={message} />)
            )}
            {(shown.satisfaction > 0 || answeredStatuses.includes(shown.status)) && (
              <RatingCard satisfaction={shown.satisfaction} isBusy={isRating} onRate={rate} />
            )}
          </div>
        )}
      </LoadedView>
    </Page>
  );
}

function TicketHead({ ticket }: { ticket: FeedbackTicket }) {
  const say = useText();
  const status = feedbackStatusLabels[ticket.status];
  const device = [ticket.device_model, ticket.os_version, `App v${ticket.app_version}`].join(" · ");
  return (
    <Card className="flex flex-col gap-2 text-sm">
      <span className="flex flex-wrap items-center justify-between gap-2">
        <span className="font-semibold" data-selectable>
          {say(texts.ticketNumber(ticket.feedback_code || `#${ticket.id}`))}
        </span>
        <Chip tone={status.tone}>{say(status.label)}</Chip>
      </span>
      <span className="flex flex-wrap justify-between gap-x-3 text-muted">
        <span>{say(texts.categoryIs(feedbackTypeLabels[ticket.feedback_type].label))}</span>
        {ticket.created_at !== undefined && (
          <span className="tabular-nums">{localTime(ticket.created_at).slice(0, 19)}</span>
        )}
      </span>
      {ticket.device_model && (
        <span className="break-words border-line/60 border-t pt-2 text-muted text-xs">
          {say(texts.environment(device))}
        </span>
      )}
    </Card>
  );
}

interface RatingCardProps {
  satisfaction: number;
  isBusy: boolean;
  onRate: (satisfaction: 1 | 5) => void;
}

function RatingCard({ satisfaction, isBusy, onRate }: RatingCardProps) {
  const say = useText();
  if (satisfaction > 0) {
    const isGood = satisfaction >= 4;
    return (
      <Card className="flex flex-wrap items-center justify-between gap-2 text-sm">
        {say(texts.thanksForRating)}
        <Chip tone={isGood ? "success" : "danger"}>
          {say(isGood ? texts.ratedResolved : texts.ratedUnresolved)}
        </Chip>
      </Card>
    );
  }
  return (
    <Card>
      <p className="mb-3 text-center font-semibold text-sm">{say(texts.isResolved)}</p>
      <div className="flex flex-wrap gap-2 *:flex-1 *:whitespace-nowrap">
        <Button kind="secondary" icon={<ThumbDownIcon />} disabled={isBusy} onClick={() => onRate(1)}>
          {say(texts.unresolved)}
        </Button>
        <Button icon={<ThumbUpIcon />} disabled={isBusy} onClick={() => onRate(5)}>
          {say(texts.resolved)}
        </Button>
      </div>
    </Card>
  );
}
