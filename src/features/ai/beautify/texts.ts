import type { Texts } from "../../../core/text/Text";

export const texts = {
  title: { zh: "AI 模板美化", en: "AI Template Beautification" },
  needsLogin: {
    zh: "使用 AI 模板智能美化需要先登录账号，是否前往登录？",
    en: "Using AI template beautification requires logging in first. Go to login now?",
  },
  basedOn: (name: string) => ({ zh: `基于「${name}」定制排版`, en: `Customized based on "${name}"` }),
  versions: { zh: "对比", en: "Compare" },
  present: { zh: "当前样式", en: "Now" },
  design: { zh: "AI 设计", en: "AI Design" },
  style: { zh: "通用现代风", en: "General Modern Style" },
  front: { zh: "正面 · 点击翻面 · 左右滑动换一条笔记", en: "Front · Tap to flip · Swipe for another note" },
  back: { zh: "背面 · 点击翻面 · 左右滑动换一条笔记", en: "Back · Tap to flip · Swipe for another note" },
  styling: { zh: "正在设计排版与样式...", en: "Designing typography and styling..." },
  steps: {
    zh: "解析字段 · 优化配色 · 生成样式",
    en: "Analyzing fields · Optimizing palette · Generating styles",
  },
  start: { zh: "开始美化", en: "Start Beautifying" },
  again: { zh: "重新生成", en: "Regenerate" },
  designing: { zh: "正在设计...", en: "Designing..." },
  apply: { zh: "应用模板", en: "Apply Template" },
  applied: {
    zh: "模板美化应用成功！已切换至美化视图",
    en: "Template beautified successfully! Switched to beautified view",
  },
  restore: { zh: "恢复原模板", en: "Restore Original Template" },
  restored: { zh: "已恢复原模板", en: "Original template restored" },
  openSection: {
    zh: "生成的模板存在未闭合的条件标签，请重试。",
    en: "The new template has an unclosed section. Please try again.",
  },
  unknownFields: (names: string) => ({
    zh: `生成的模板引用了不存在的字段: ${names}`,
    en: `The new template uses fields that do not exist: ${names}`,
  }),
  emptyQuestion: {
    zh: "生成的模板正面没有任何字段，请重试。",
    en: "The new template has no field on the front. Please try again.",
  },
  lostFilter: (name: string) => ({
    zh: `生成的模板会直接显示「${name}」的答案，请重试。`,
    en: `The new template would give away the answer in "${name}". Please try again.`,
  }),
  gone: { zh: "该卡片模板已不存在", en: "This card template no longer exists" },
} satisfies Texts;
