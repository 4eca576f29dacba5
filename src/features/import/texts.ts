import type { Texts } from "../../core/text/Text";

export const texts = {
  // Page
  title: { zh: "卡包导入", en: "Import Deck Package" },
  selectFile: { zh: "选择文件", en: "Select File" },
  confirm: { zh: "导入确认", en: "Confirm" },
  completed: { zh: "完成导入", en: "Completed" },
  retry: { zh: "重试", en: "Retry" },

  selectDeckFile: { zh: "选择卡包文件", en: "Select Deck File" },
  supportedFormats: { zh: "支持 .apkg / .vpack 格式文件", en: "Supports .apkg / .vpack file formats" },
  instructions: { zh: "导入说明", en: "Import Instructions" },
  keepsProgress: {
    zh: ".apkg 导入时将保留原来的卡包结构和学习进度",
    en: ".apkg import will preserve original deck structure and learning progress",
  },
  skipsDuplicates: {
    zh: "重复的卡片默认会跳过，导入前可以选择更新",
    en: "Duplicate cards are skipped by default; you can choose to update them before importing",
  },

  offered: { zh: "收到一个卡包", en: "You received a deck package" },
  offeredDetail: {
    zh: "它来自其他应用或网站。如果不是你要导入的，请取消。",
    en: "It comes from another app or a website. If you didn't mean to import it, cancel.",
  },
  readPackage: { zh: "读取卡包", en: "Read the package" },

  confirmDetails: { zh: "确认导入信息", en: "Confirm Import Details" },
  cards: { zh: "张卡片", en: "Cards" },
  tags: { zh: "个标签", en: "Tags" },
  duplicates: { zh: "重复项", en: "Duplicates" },
  duplicateStrategy: { zh: "重复处理策略", en: "Duplicate Strategy" },
  overwrite: { zh: "智能合并", en: "Smart Merge" },
  overwriteDetail: {
    zh: "更新卡片内容，保留你的学习进度",
    en: "Updates the content of cards and keeps your progress",
  },
  skip: { zh: "跳过重复", en: "Skip Duplicates" },
  skipDetail: { zh: "只导入新的卡片", en: "Imports only what is new" },
  keepBoth: { zh: "保留两者", en: "Keep Both" },
  keepBothDetail: { zh: "重复的卡片会再导入一份", en: "Imports a second copy of duplicate cards" },
  moreDecks: (count: number) => ({
    zh: `还有 ${count} 个卡包`,
    en: count === 1 ? "and 1 more deck" : `and ${count} more decks`,
  }),
  startImport: { zh: "确认导入", en: "Start Import" },

  analysing: { zh: "正在读取卡包...", en: "Reading the package..." },
  importing: { zh: "正在导入...", en: "Importing..." },
  stayHere: {
    zh: "导入过程中请勿关闭应用或切换页面",
    en: "Do not close the app or leave page during import",
  },

  nothingNew: { zh: "这些卡片都已在卡包中", en: "You already have all of these cards" },
  succeeded: { zh: "卡包导入成功", en: "Deck Package Imported Successfully" },
  mediaMissing: (count: number) => ({
    zh: `卡片已导入，但有 ${count} 个媒体文件未能导入：`,
    en:
      count === 1
        ? "The cards are in, but 1 media file could not be imported:"
        : `The cards are in, but ${count} media files could not be imported:`,
  }),
  startLearning: { zh: "开始学习", en: "Start Learning" },
  viewDeck: { zh: "查看卡包", en: "View Deck" },
  continueImport: { zh: "继续导入", en: "Continue Import" },

  // Errors of packages
  unsupportedFormat: (extension: string) => ({
    zh: `不支持的文件格式: ${extension}`,
    en: `Unsupported file format: ${extension}`,
  }),
  fileLost: {
    zh: "无法再读取这个文件，它可能已被移动或修改。请重新选择。",
    en: "This file can no longer be read; it may have been moved or changed. Please select it again.",
  },
  stillImporting: {
    zh: "正在导入另一个卡包。完成后，请再次打开这个文件。",
    en: "Another package is being imported. Please open this file again when that is done.",
  },
  notAnalysed: {
    zh: "尚未解析卡包或导入已被取消，请重新选择文件。",
    en: "This package has not been read yet, or its import was cancelled. Please select the file again.",
  },
  importFailed: {
    zh: "导入失败: 你的卡片没有任何改动。请重试。",
    en: "Import failed: Nothing in your collection has changed. Please try again.",
  },

  // The app's own container
  vpackName: { zh: "VPack 知识卡包", en: "VPack deck" },
} satisfies Texts;
