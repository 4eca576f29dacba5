import type { Texts } from "../core/text/Text";

export const shellTexts = {
  dictationKept: {
    zh: "你说的内容已保留，打开「AI 智能制卡」就能看到",
    en: 'Your words are saved. Find them under "AI Cards".',
  },
  tabs: { zh: "主导航", en: "Main sections" },
  home: { zh: "首页", en: "Home" },
  market: { zh: "广场", en: "Market" },
  game: { zh: "对战", en: "Games" },
  library: { zh: "卡片库", en: "Library" },
  me: { zh: "我的", en: "Me" },
  openCreateMenu: { zh: "新建", en: "Create" },
  openGameMenu: { zh: "开始对战", en: "Start a game" },
  closeMenu: { zh: "收起菜单", en: "Close the menu" },
  makeCards: { zh: "AI 智能制卡", en: "AI Cards" },
  createCard: { zh: "新建卡片", en: "New Card" },
  createDeck: { zh: "新建卡包", en: "Create Deck" },
  importDeck: { zh: "导入卡包", en: "Import" },
  playAi: { zh: "与 AI 对战", en: "Play the AI" },
  playPeople: { zh: "与玩家对战", en: "Play People" },
  playRoom: { zh: "房间", en: "Room" },
  notOpenYet: { zh: "暂无开通", en: "Not available yet" },
  roomNotOpenYet: { zh: "房间功能暂无开通", en: "Rooms are not available yet" },
} satisfies Texts;
