import type { Text, Texts } from "../../../core/text/Text";

const cards = (count: number) => (count === 1 ? "1 card" : `${count} cards`);

export const texts = {
  // Sources of text.
  modes: { zh: "内容来源", en: "Made from" },
  textMode: { zh: "文本/语音", en: "Text / Voice" },
  photoMode: { zh: "拍照/OCR", en: "Photo / OCR" },
  documentMode: { zh: "长文档", en: "Document" },
  textHint: {
    zh: "输入或粘贴知识点、讲义内容，亦可直接语音输入...",
    en: "Enter or paste knowledge points/lecture content, or speak directly...",
  },
  paste: { zh: "粘贴", en: "Paste" },
  dictated: { zh: "语音内容已填入输入框", en: "Voice transcript inserted" },
  pasted: { zh: "已粘贴剪贴板内容", en: "Clipboard content pasted" },
  nothingToPaste: { zh: "剪贴板暂无文本内容", en: "Clipboard has no text content" },
  pasteByHand: {
    zh: "浏览器不允许读取剪贴板，请长按输入框粘贴。",
    en: "The browser won't let us read the clipboard. Long-press the text field to paste.",
  },
  bigBang: { zh: "大爆炸", en: "Big Bang" },
  selectedRetained: { zh: "已保留所选文本", en: "Selected text retained" },
  clear: { zh: "清空", en: "Clear" },
  characters: (count: number) => ({
    zh: `${count} 字`,
    en: count === 1 ? "1 character" : `${count} characters`,
  }),
  tooLong: (limit: number) => ({
    zh: `一次最多 ${limit} 字。更长的内容请用「长文档」。`,
    en: `Up to ${limit} characters at a time. For more, use "Document".`,
  }),
  takePhoto: { zh: "拍照识别", en: "Take Photo" },
  fromAlbum: { zh: "相册导入", en: "Import from Album" },
  photoHint: {
    zh: "支持拍摄课本或讲义图片，自动提取文字制卡",
    en: "Capture textbook or handout photos to extract text for card creation",
  },
  addText: { zh: "加上我的文本", en: "Add my text" },
  textTooLong: { zh: "我的文本太长，不能一起制卡", en: "My text is too long to add" },
  photoTextHint: {
    zh: "可以在此修改错别字或调整文字排版...",
    en: "Text from your photo. You can correct it here.",
  },
  textFound: {
    zh: "文字识别完成，可在下方编辑或选词",
    en: "Text recognition completed. You can edit or select words below.",
  },
  noTextFound: {
    zh: "未在图片中识别到有效文字，可尝试重拍",
    en: "No valid text detected in the image. Try retaking.",
  },
  retake: { zh: "重拍", en: "Retake" },
  album: { zh: "相册", en: "Album" },
  beside: { zh: "对照原图", en: "Compare with Photo" },
  copyAll: { zh: "复制全部文本", en: "Copy All" },
  copied: { zh: "已复制到剪贴板", en: "Copied to the clipboard" },
  enlarge: { zh: "全屏查看", en: "View the whole photo" },

  // Making cards.
  scene: { zh: "场景", en: "Scenario" },
  chooseScene: { zh: "选择制卡场景", en: "Select Creation Scenario" },
  noScenes: { zh: "获取场景失败，点击重试", en: "The scenarios could not be loaded. Tap to retry." },
  loading: { zh: "加载中...", en: "Loading..." },
  cloze: { zh: "填空", en: "Cloze" },
  choice: { zh: "选择", en: "Choice" },
  questions: { zh: "问答", en: "Q&A" },
  concept: { zh: "概念", en: "Concept" },
  general: { zh: "综合", en: "General" },
  ownType: ({ zh, en }: Text) => ({ zh: `我的类型：${zh}`, en: `My type: ${en}` }),
  cardCount: { zh: "张数", en: "Number of Cards" },
  adaptive: { zh: "自适应", en: "Adaptive" },
  count: (count: number) => ({ zh: `${count} 张`, en: cards(count) }),
  generate: { zh: "智能制卡", en: "Smart Generate" },
  generating: { zh: "AI 正在提炼考点制卡中...", en: "AI is distilling key points into cards..." },
  cancelled: { zh: "已取消生成", en: "Generation cancelled" },
  needsText: { zh: "请先输入文本内容", en: "Enter some text first" },
  needsPhoto: {
    zh: "请先拍照或选图识别文字，或输入文本内容",
    en: "Please take a photo/pick an image to recognize text, or enter text content",
  },
  madeNothing: {
    zh: "没有生成卡片，请换一段内容再试。",
    en: "No cards could be made from this. Try another text.",
  },

  // Drafts.
  preview: { zh: "制卡预览", en: "Preview" },
  waiting: (count: number) => ({ zh: `${count} 张草稿待保存`, en: `${cards(count)} waiting to be saved` }),
  look: { zh: "查看", en: "View" },
  deck: { zh: "保存到", en: "Save to" },
  summary: ({ total, selected }: { total: number; selected: number }) => ({
    zh: `共 ${total} 张 · 已选 ${selected} 张`,
    en: `${cards(total)} · ${selected} selected`,
  }),
  selectAll: { zh: "全选", en: "Select All" },
  deselectAll: { zh: "取消全选", en: "Deselect All" },
  tapToFill: { zh: "点击填写", en: "Tap to fill" },
  removed: { zh: "已删除 1 张草稿", en: "1 draft deleted" },
  undo: { zh: "撤销", en: "Undo" },
  editCard: (number: number) => ({ zh: `编辑卡片 #${number}`, en: `Edit Card #${number}` }),
  blank: { zh: "挖空", en: "Cloze" },
  enter: (label: string) => ({ zh: `输入${label}`, en: `Enter ${label}` }),
  save: ({ total, selected }: { total: number; selected: number }) => ({
    zh: `导入卡包 (${selected}/${total})`,
    en: `Save (${selected}/${total})`,
  }),
  selectCards: { zh: "请选择卡片", en: "Select cards" },
  saved: (count: number) => ({ zh: `已导入 ${count} 张卡片`, en: `Imported ${cards(count)}` }),
  incomplete: ({ saved, left }: { saved: number; left: number }) => ({
    zh: `已导入 ${saved} 张，${left} 张内容不完整，请补充`,
    en: `Imported ${cards(saved)}. ${left} ${left === 1 ? "is" : "are"} incomplete.`,
  }),
  noCards: { zh: "暂无卡片", en: "No Cards" },
  noCardsBody: {
    zh: "可返回上一页重新输入内容生成",
    en: "Go back and enter content to generate again",
  },
  add: { zh: "追加", en: "More" },
  adding: { zh: "追加中", en: "Adding" },
  more: { zh: "挖掘更多卡片 (+3 ~ 10张)", en: "Find More Cards (+3 to 10)" },
  moreComing: { zh: "AI 正在深度挖掘新卡片...", en: "AI is looking for new cards..." },
  moreTitle: { zh: "追加制卡", en: "More Cards" },
  moreBody: {
    zh: "AI 将基于原文补充未覆盖知识点，自动去重追加到当前草稿列表末尾。",
    en: "AI will look for points your cards don't cover yet and add new cards to the end of the list.",
  },
  moreCount: { zh: "选择追加数量", en: "How Many" },
  plus: (count: number) => ({ zh: `+${count} 张`, en: `+${count}` }),
  confirmMore: (count: number) => ({ zh: `确认追加 ${count} 张新卡片`, en: `Make ${count} more cards` }),
  moreCame: { zh: "新卡片已追加到末尾", en: "New cards added to the end of the list" },
} satisfies Texts;
