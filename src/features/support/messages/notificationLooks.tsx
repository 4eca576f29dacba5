import type { ReactNode } from "react";
import BarsIcon from "~icons/material-symbols/bar-chart-rounded";
import BoltIcon from "~icons/material-symbols/bolt-rounded";
import ChatIcon from "~icons/material-symbols/chat-bubble-outline-rounded";
import HeartIcon from "~icons/material-symbols/favorite-outline-rounded";
import InfoIcon from "~icons/material-symbols/info-outline-rounded";
import BookIcon from "~icons/material-symbols/menu-book-outline-rounded";
import BellIcon from "~icons/material-symbols/notifications-outline-rounded";
import BrainIcon from "~icons/material-symbols/psychology-outline-rounded";
import ShieldIcon from "~icons/material-symbols/shield-outline-rounded";
import TrophyIcon from "~icons/material-symbols/trophy-outline-rounded";
import type { AppNotification, NotificationCategory } from "../../../core/net/contract/notifications";
import type { Text } from "../../../core/text/Text";
import type { ChipTone } from "../../../core/ui/widgets/Chip";
import { texts } from "./texts";

const icons: Readonly<Record<string, ReactNode>> = {
  brain: <BrainIcon />,
  award: <TrophyIcon />,
  zap: <BoltIcon />,
  heart: <HeartIcon />,
  "shield-alert": <ShieldIcon />,
  shield: <ShieldIcon />,
  "message-square": <ChatIcon />,
  chat: <ChatIcon />,
  "bar-chart-3": <BarsIcon />,
  book: <BookIcon />,
  info: <InfoIcon />,
};

export const notificationIcon = ({ icon }: AppNotification) => icons[icon] ?? <BellIcon />;

export const notificationTones: Record<NotificationCategory, ChipTone> = {
  service: "success",
  system: "brand",
  social: "danger",
  study: "brand",
};

export function typeLabelOf({ type_label }: AppNotification): Text {
  return !type_label || type_label === texts.systemNotice.zh
    ? texts.systemNotice
    : { zh: type_label, en: type_label };
}

/** Returns month, day and time from a text such as `2024-03-05 09:07:02`. */
export const timeOf = ({ created_at }: AppNotification) =>
  created_at.length >= 16 ? created_at.slice(5, 16) : created_at;
