import type { Texts } from "../../../core/text/Text";

export const texts = {
  title: { zh: "请拖动滑块完成拼图", en: "Complete the picture" },
  hint: { zh: "向右拖动滑块完成拼图", en: "Slide to the right" },
  unseen: (minutes: number) => ({
    zh: `看不清图片？距上次输错密码满 ${minutes} 分钟后，登录无需拼图。`,
    en: `Can't see the picture? ${minutes} minutes after your last wrong password, you can log in without it.`,
  }),
  another: { zh: "刷新验证码", en: "New picture" },
  broken: {
    zh: "验证码加载失败，请点击刷新重试",
    en: "The picture could not be loaded. Tap to try again.",
  },
  reload: { zh: "重新加载", en: "Reload" },
  notPassed: { zh: "验证码校验失败", en: "The piece did not fit" },
  refused: { zh: "验证失败，请重试", en: "The piece did not fit. Please try again." },
} satisfies Texts;
