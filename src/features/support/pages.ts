import type { FeedbackType } from "../../core/net/contract/support";
import { pageKey } from "../../core/ui/navigator/Navigator";

export const feedbackHubPage = pageKey<{ type?: FeedbackType }>("feedbackHub");
export const feedbackTicketPage = pageKey<{ id: number }>("feedbackTicket");
export const messageCentrePage = pageKey("messageCentre");
