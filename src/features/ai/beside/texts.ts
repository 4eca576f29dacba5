import type { Texts } from "../../../core/text/Text";

export const texts = {
  keyPoints: { zh: "知识点", en: "Key Points" },
  login: {
    zh: "使用 AI 扩展卡片需要先登录账号，是否前往登录？",
    en: "Using AI on a card requires logging in first. Go to login now?",
  },
  otherRun: {
    zh: "AI 正在写另一个回答，请稍等片刻。",
    en: "The AI is still writing another answer. One moment, please.",
  },
  thinking: { zh: "AI 思考中...", en: "AI is thinking..." },
  partKept: {
    zh: "已停止。写好的部分已保留，扣除 1 颗宝石。",
    en: "Stopped. The text so far is saved, for 1 gem.",
  },
  noContent: { zh: "暂无内容", en: "No content yet" },
  stop: { zh: "停止", en: "Stop" },
  openAll: { zh: "展开并追问", en: "Open & Follow Up" },
  expansion: { zh: "AI 智能卡片扩展", en: "AI Card Expansion" },
  saveTemplate: { zh: "保存模板", en: "Save Template" },
  custom: { zh: "自定义", en: "Custom" },
  thinkingPrompts: { zh: "正在构思提示词...", en: "Thinking prompts..." },
  shuffle: { zh: "换一批", en: "Shuffle" },
  generate: { zh: "生成预览", en: "Generate Preview" },
  regenerate: { zh: "重新预览", en: "Regenerate Preview" },
  suggestFailed: (reason: string) => ({
    zh: `获取推荐提示词失败: ${reason}`,
    en: `Failed to fetch suggested prompts: ${reason}`,
  }),
  noSuggestions: {
    zh: "没有新的提示词，请稍后再试。",
    en: "There are no new prompts. Please try again later.",
  },
  savedPrompt: (name: string) => ({
    zh: `已保存提示词「${name}」到模板`,
    en: `Saved prompt "${name}" to templates`,
  }),
  followUp: { zh: "针对此内容进一步追问...", en: "Follow up on this content..." },
  send: { zh: "发送", en: "Send" },
  answering: { zh: "正在思考...", en: "Thinking..." },
  typing: { zh: "AI 正在思考输入...", en: "AI is thinking and typing..." },
  showAll: { zh: "展开全部", en: "Expand All" },
  copy: { zh: "复制", en: "Copy" },
  copied: { zh: "已复制到剪贴板", en: "Copied to clipboard" },
  adopt: { zh: "设为主扩展", en: "Set as Main Expansion" },
  adopted: {
    zh: "已将该回复采纳并替换为主卡片扩展内容",
    en: "Adopted and replaced as main card expansion",
  },
  askAgain: { zh: "重新提问", en: "Ask Again" },
  explore: { zh: "点击探究", en: "Explore" },
  aiSmart: { zh: "AI 智能", en: "AI Smart" },
  tapToGenerate: (name: string) => ({
    zh: `点击由 AI 智能生成「${name}」解析与记忆技巧`,
    en: `Tap to generate AI explanation and memory tips for "${name}"`,
  }),
  background: ({ name, card, answer }: { name: string; card: string; answer: string }) => ({
    zh: `我在学习一张卡片，接下来的问题都与它有关。\n卡片字段：${card}\n你写的「${name}」：\n${answer}\n\n---\n\n以下是我的问题。`,
    en: `I'm studying a flashcard, and my questions are about it.\nCard fields: ${card}\nWhat you wrote for "${name}":\n${answer}\n\n---\n\nMy questions:`,
  }),
  helper: {
    zh: "你是一个专业的学习助理，请用清晰、结构化且精炼的语言辅助用户理解卡片内容。",
    en: "You are a professional study assistant. Help the learner understand what the card says, in clear, structured and concise language.",
  },
} satisfies Texts;
