import type { Texts } from "../../../core/text/Text";

export const texts = {
  // The list.
  prompts: { zh: "AI 提示词配置", en: "AI Prompts" },
  promptCount: (count: number) => ({
    zh: `共 ${count} 个提示词`,
    en: count === 1 ? "1 prompt" : `${count} prompts`,
  }),
  everyNotetype: { zh: "全部笔记类型", en: "All Note Types" },
  useForAll: { zh: "用于全部笔记类型", en: "Use for All Note Types" },
  showEveryNotetype: { zh: "显示全部", en: "Show All" },
  search: { zh: "搜索提示词名称或内容...", en: "Search prompt name or content..." },
  noneFound: { zh: "未找到相关提示词", en: "No matching prompts" },
  otherWords: { zh: "尝试更换搜索关键词", en: "Try a different keyword" },
  builtIn: { zh: "内置提示词", en: "Built-in Prompts" },
  noneDetail: {
    zh: "提示词是你常问 AI 的话，比如「用一个故事讲给我听」。写好后，它会出现在卡片下方。",
    en: 'A prompt is something you often ask AI to do, such as "Tell it as a story". Once saved, it appears below your cards.',
  },
  newPrompt: { zh: "新建提示词", en: "New Prompt" },
  deletePrompt: { zh: "删除提示词", en: "Delete Prompt" },
  reallyDelete: (name: string) => ({
    zh: `确定要删除提示词"${name}"吗？它在卡片上的回答也将不再显示。`,
    en: `Delete prompt "${name}"? Its answers will no longer appear on your cards.`,
  }),
  deleted: { zh: "提示词已删除", en: "Prompt deleted" },
  propose: { zh: "AI 生成提示", en: "Suggest Prompts" },

  // The editor.
  newTitle: { zh: "新建 AI 提示词", en: "New AI Prompt" },
  editTitle: { zh: "编辑 AI 提示词", en: "Edit AI Prompt" },
  notetype: { zh: "笔记类型", en: "Note Type" },
  name: { zh: "提示词名称", en: "Prompt Name" },
  nameHint: {
    zh: "输入提示词名称（如：概念提炼）...",
    en: "Enter prompt name (e.g., Concept Extraction)...",
  },
  nameMissing: { zh: "请输入提示词名称", en: "Please enter the prompt name" },
  display: { zh: "执行与显示", en: "Execution & Display" },
  position: { zh: "显示位置", en: "Show Position" },
  positionDetail: {
    zh: "选择 AI 结果在卡片界面的显示位置",
    en: "Choose where AI results appear on the card",
  },
  autoExecute: { zh: "自动执行", en: "Auto Execute" },
  autoExecuteDetail: (price: string) => ({
    zh: `进入卡片时自动触发 AI 提示词分析，每张新卡片花费 ${price}`,
    en: `Automatically trigger AI prompt analysis when opening a card: ${price} for each new one`,
  }),
  template: { zh: "提示词模板", en: "Prompt Template" },
  insertFields: { zh: "插入字段：", en: "Insert fields:" },
  templateHint: {
    zh: "如：总结核心要点并给出拓展思考（可点击下方字段快速插入）...",
    en: "e.g.: Summarize key points and give extended thinking (tap fields below to insert)...",
  },
  templateMissing: { zh: "请输入提示词内容", en: "Please enter the prompt content" },
  saved: { zh: "提示词已保存", en: "Prompt saved" },

  // The assistant.
  assistant: { zh: "AI 生成提示", en: "Suggested Prompts" },
  proposedFor: (name: string) => ({ zh: `为「${name}」推荐提示`, en: `Suggested prompts for "${name}"` }),
  proposing: { zh: "生成中", en: "Generating" },
  proposalCount: (count: number) => ({ zh: `${count} 个`, en: `${count}` }),
  others: { zh: "重试", en: "Retry" },
  noProposals: { zh: "暂无推荐提示", en: "No suggested prompts yet" },
  trying: { zh: "正在用当前卡片试跑...", en: "Trying it on a card..." },
  trialResult: { zh: "试跑结果 · 基于当前卡片", en: "Trial result · on one of your cards" },
  seconds: (seconds: string) => ({ zh: `${seconds}s`, en: `${seconds}s` }),
  collapse: { zh: "收起", en: "Hide" },
  tryOut: { zh: "试跑", en: "Try It" },
  adjust: { zh: "调整", en: "Adjust" },
  wish: {
    zh: "让我调整，例如：第 2 个再简洁一点",
    en: "Ask for changes, e.g. make the 2nd one shorter",
  },
  send: { zh: "发送", en: "Send" },
  keepOne: { zh: "至少保留一个提示", en: "Keep at least one" },
  saveToNotetype: { zh: "保存到卡片类型", en: "Save to Note Type" },
  savedTo: (count: number, name: string) => ({
    zh: `已保存 ${count} 个提示到「${name}」`,
    en: count === 1 ? `Saved 1 prompt to "${name}"` : `Saved ${count} prompts to "${name}"`,
  }),
  adjusted: (count: number) => ({
    zh: `已根据你的要求更新为 ${count} 个提示。`,
    en: `Updated as you asked: ${count === 1 ? "1 prompt" : `${count} prompts`}.`,
  }),
  adjustFailed: (reason: string) => ({ zh: `调整失败：${reason}`, en: `Adjustment failed: ${reason}` }),
  login: {
    zh: "生成提示词需要先登录账号，是否前往登录？",
    en: "Generating prompts requires logging in first. Go to login now?",
  },
  noCard: {
    zh: "这个类型还没有笔记，无法试跑。",
    en: "There are no notes of this type yet to try it on.",
  },
} satisfies Texts;

export const positionLabels = {
  none: { zh: "无", en: "None" },
  front: { zh: "正面", en: "Front" },
  back: { zh: "反面", en: "Back" },
  both: { zh: "双面", en: "Both" },
} satisfies Texts;
