import { type Ref, useImperativeHandle, useMemo } from "react";
import ChatIcon from "~icons/material-symbols/forum-outline-rounded";
import InboxIcon from "~icons/material-symbols/inbox-outline-rounded";
import FeedbackIcon from "~icons/material-symbols/rate-review-outline-rounded";
import ShieldIcon from "~icons/material-symbols/shield-outline-rounded";
import type { FeedbackStatus, FeedbackTicket } from "../../../core/net/contract/support";
import { loadedForAccount } from "../../../core/net/loadedForAccount";
import { useAtomValue, useSetAtom } from "../../../core/state/atom";
import { useReloadOnShow } from "../../../core/state/useReloadOnShow";
import { localTime } from "../../../core/text/localTime";
import { useNavigator } from "../../../core/ui/navigator/navigatorProvider";
import { useText } from "../../../core/ui/useText";
import { Card } from "../../../core/ui/widgets/Card";
import { Chip, ChipRow, ChoiceChip } from "../../../core/ui/widgets/Chip";
import { EmptyState } from "../../../core/ui/widgets/EmptyState";
import { LoadedView } from "../../../core/ui/widgets/LoadedView";
import { MyDeckReports } from "../../market/MyDeckReports";
import { feedbackApiProvider } from "../FeedbackApi";
import { feedbackTicketPage } from "../pages";
import { feedbackStatusLabels, feedbackTypeLabels } from "./feedbackLabels";
import { texts } from "./texts";

export type TicketFilter = FeedbackStatus | "all" | "reports";

/** Tickets with any other status are only listed under "all". */
const filters = ["all", "pending", "processing", "replied", "closed"] as const;

interface TicketRecordsProps {
  /** Receives a function that reloads the list. */
  reloadRef: Ref<() => Promise<void>>;
  filter: TicketFilter;
  onFilter: (filter: TicketFilter) => void;
}

/** The learner's tickets, and the decks that they have reported. */
export function TicketRecords({ reloadRef, filter, onFilter }: TicketRecordsProps) {
  const say = useText();
  const isReports = filter === "reports";
  return (
    <>
      <ChipRow label={say(texts.recordsTab)} className="mb-3">
        <ChoiceChip icon={<FeedbackIcon />} selected={!isReports} onTap={() => isReports && onFilter("all")}>
          {say(texts.tickets)}
        </ChoiceChip>
        <ChoiceChip icon={<ShieldIcon />} selected={isReports} onTap={() => onFilter("reports")}>
          {say(texts.reports)}
        </ChoiceChip>
      </ChipRow>
      {isReports ? (
        <MyDeckReports reloadRef={reloadRef} />
      ) : (
        <>
          <ChipRow label={say(texts.filter)} className="mb-3">
            {filters.map((each) => (
              <ChoiceChip key={each} selected={each === filter} onTap={() => onFilter(each)}>
                {say(each === "all" ? texts.all : feedbackStatusLabels[each].label)}
              </ChoiceChip>
            ))}
          </ChipRow>
          <Tickets reloadRef={reloadRef} filter={filter} />
        </>
      )}
    </>
  );
}

function Tickets({
  reloadRef,
  filter,
}: Pick<TicketRecordsProps, "reloadRef"> & { filter: Exclude<TicketFilter, "reports"> }) {
  const say = useText();
  const navigator = useNavigator();
  const api = useAtomValue(feedbackApiProvider);
  const tickets = useMemo(
    () => loadedForAccount((_get, signal) => api.fetchTickets(filter, signal)),
    [api, filter],
  );
  const reload = useSetAtom(tickets);
  useImperativeHandle(reloadRef, () => reload, [reload]);
  // A ticket may have new messages when the learner returns from it.
  useReloadOnShow(tickets);
  return (
    <LoadedView of={tickets}>
      {(list) =>
        list.length === 0 ? (
          <EmptyState icon={<InboxIcon />} title={say(texts.noTickets)} />
        ) : (
          <div className="flex flex-col gap-3">
            {list.map((ticket) => (
              <TicketCard
                key={ticket.id}
                ticket={ticket}
                onTap={() => navigator.push(feedbackTicketPage, { id: ticket.id })}
              />
            ))}
          </div>
        )
      }
    </LoadedView>
  );
}

function TicketCard({ ticket, onTap }: { ticket: FeedbackTicket; onTap: () => void }) {
  const say = useText();
  const status = feedbackStatusLabels[ticket.status];
  return (
    <Card onClick={onTap}>
      <span className="flex flex-wrap items-center gap-2">
        <Chip tone="brand">{say(feedbackTypeLabels[ticket.feedback_type].label)}</Chip>
        <span className="mr-auto text-muted text-xs tabular-nums">
          {ticket.created_at !== undefined && localTime(ticket.created_at).slice(0, 10)}
        </span>
        <Chip tone={status.tone}>{say(status.label)}</Chip>
      </span>
      <span className="mt-2.5 line-clamp-4 break-words text-sm">
        {ticket.latest_content || ticket.messages.at(-1)?.content || ticket.title}
      </span>
      {ticket.messageCount > 1 && (
        <span className="mt-2 flex items-center gap-1.5 text-muted text-xs">
          <ChatIcon />
          {say(texts.messageCount(ticket.messageCount))}
        </span>
      )}
    </Card>
  );
}
