import type { Texts } from "../../../core/text/Text";

export const texts = {
  required: { zh: "必须更新后才能继续使用", en: "Update Required" },
  available: { zh: "发现新版本", en: "Update Available" },
  whatsNew: { zh: "更新内容", en: "What's New" },
  later: { zh: "稍后再说", en: "Later" },
  updateNow: { zh: "立即更新", en: "Update Now" },
  skip: { zh: "跳过此版本", en: "Skip This Version" },
  updating: { zh: "正在更新，应用会重新打开…", en: "Updating. The app will reopen…" },
  checking: { zh: "正在检查更新...", en: "Checking for updates..." },
  newest: (version: string) => ({
    zh: `当前已是最新版本 (v${version})`,
    en: `You have the latest version (v${version})`,
  }),
  checkFailed: {
    zh: "检查更新失败，请检查网络设置",
    en: "Could not check for updates. Please check your network.",
  },
  noWay: {
    zh: "暂时无法更新，你可以继续学习，稍后会再次提醒",
    en: "Can't update right now. You can keep studying, and we'll remind you later.",
  },
} satisfies Texts;
