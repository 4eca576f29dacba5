import type { AppNotification } from "../../../core/net/contract/notifications";
import type { Text } from "../../../core/text/Text";
import type { Navigator } from "../../../core/ui/navigator/Navigator";
import { deckDetailPage, reportResolutionPage } from "../../market/pages";
import { dailyCardPage } from "../../study/pages";
import { feedbackHubPage, feedbackTicketPage } from "../pages";
import { texts } from "./texts";

interface NotificationAction {
  label: Text;
  /** Whether a tap on the card opens the target at once, without showing the message first. */
  isDirect: boolean;
  open(navigator: Navigator): void;
}

const numberIn = (target: string) => (/^[1-9]\d*$/.test(target) ? Number(target) : undefined);

/** Returns what a message links to. `undefined` if it has no link, or this version has no page for it. */
export function actionOf({ action_type, action_target }: AppNotification): NotificationAction | undefined {
  const id = numberIn(action_target);
  switch (action_type) {
    case "feedback":
      return {
        label: texts.viewTicket,
        isDirect: id !== undefined,
        open: (navigator) =>
          id === undefined ? navigator.push(feedbackHubPage, {}) : navigator.push(feedbackTicketPage, { id }),
      };
    case "report":
      if (id === undefined) return undefined;
      return {
        label: texts.viewReport,
        isDirect: true,
        open: (navigator) => navigator.push(reportResolutionPage, { reportId: id }),
      };
    case "deck":
      if (id === undefined) return undefined;
      return {
        label: texts.toDeck,
        isDirect: true,
        open: (navigator) => navigator.push(deckDetailPage, { deckId: id }),
      };
    case "review":
      return {
        label: texts.reviewNow,
        isDirect: false,
        open: (navigator) => navigator.push(dailyCardPage, {}),
      };
    default:
      return undefined;
  }
}
