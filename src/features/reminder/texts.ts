import type { Texts } from "../../core/text/Text";

export const texts = {
  notAllowed: {
    zh: "未获得通知权限，无法开启学习提醒，请在系统设置中允许通知",
    en: "Notifications are not allowed, so the reminder stays off. Allow them in your system settings.",
  },
  noPushService: {
    zh: "这部手机的浏览器收不到推送消息，无法开启学习提醒",
    en: "This browser cannot receive push messages, so the reminder stays off",
  },
  notPrepared: {
    zh: "应用尚未下载完整，请在网络良好时再试",
    en: "The app hasn't finished downloading. Try again with a good connection.",
  },
} satisfies Texts;
