import type { Texts } from "../../../core/text/Text";

export const texts = {
  title: { zh: "消息通知", en: "Notifications" },
  markAllRead: { zh: "全部已读", en: "Mark all read" },
  allMarkedRead: { zh: "已全部标记为已读", en: "All marked as read" },
  notMarked: {
    zh: "未能标记为已读，请稍后重试",
    en: "This could not be marked as read. Please try again later.",
  },
  all: { zh: "全部", en: "All" },
  service: { zh: "服务与合规", en: "Service & Compliance" },
  system: { zh: "系统公告", en: "System" },
  social: { zh: "互动消息", en: "Social" },
  systemNotice: { zh: "系统通知", en: "System" },
  none: { zh: "暂无相关通知", en: "No notifications yet" },
  noneDetail: {
    zh: "系统公告与合规反馈将在此处显示",
    en: "System announcements and compliance notifications will appear here",
  },
  unread: { zh: "未读", en: "Unread" },
  viewTicket: { zh: "查看工单", en: "View Ticket" },
  viewReport: { zh: "查看举报", en: "View Report" },
  toDeck: { zh: "前往卡包", en: "Go to Deck" },
  reviewNow: { zh: "立即复习", en: "Review Now" },
  viewDetails: { zh: "查看详情", en: "View Details" },
  markRead: { zh: "标记为已读", en: "Mark as read" },
  markUnread: { zh: "标记为未读", en: "Mark as unread" },
  delete: { zh: "删除通知", en: "Delete Notification" },
  deleteQuestion: (title: string) => ({
    zh: `确认删除通知「${title}」吗？`,
    en: `Are you sure you want to delete notification "${title}"?`,
  }),
  deleted: { zh: "已删除通知", en: "Notification deleted" },
  notDeleted: {
    zh: "删除失败，请稍后重试",
    en: "Failed to delete notification. Please try again later.",
  },
} satisfies Texts;
