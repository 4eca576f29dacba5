import type { ReactNode } from "react";
import BookIcon from "~icons/material-symbols/book-2-outline-rounded";
import BugIcon from "~icons/material-symbols/bug-report-outline-rounded";
import PaymentIcon from "~icons/material-symbols/credit-card-outline";
import BulbIcon from "~icons/material-symbols/lightbulb-outline-rounded";
import MoreIcon from "~icons/material-symbols/more-horiz";
import type { FeedbackStatus, FeedbackType } from "../../../core/net/contract/support";
import type { Text } from "../../../core/text/Text";
import type { ChipTone } from "../../../core/ui/widgets/Chip";

interface Label {
  label: Text;
}

export const feedbackTypeLabels: Record<FeedbackType, Label & { icon: ReactNode }> = {
  bug: { label: { zh: "功能异常", en: "Bug Report" }, icon: <BugIcon /> },
  feature: { label: { zh: "产品建议", en: "Feature Request" }, icon: <BulbIcon /> },
  ui: { label: { zh: "界面体验", en: "UI / UX Experience" }, icon: <BookIcon /> },
  payment: { label: { zh: "支付充值", en: "Payment & Top-up" }, icon: <PaymentIcon /> },
  other: { label: { zh: "其他问题", en: "Other Issues" }, icon: <MoreIcon /> },
};

export const feedbackStatusLabels: Record<FeedbackStatus, Label & { tone: ChipTone }> = {
  pending: { label: { zh: "待处理", en: "Pending" }, tone: "warning" },
  processing: { label: { zh: "处理中", en: "Processing" }, tone: "brand" },
  replied: { label: { zh: "已回复", en: "Replied" }, tone: "success" },
  resolved: { label: { zh: "已解决", en: "Resolved" }, tone: "teal" },
  closed: { label: { zh: "已关闭", en: "Closed" }, tone: "neutral" },
};
