import type { Texts } from "../text/Text";

/** The product's name, and texts that several screens use. */
export const commonTexts = {
  productName: { zh: "青禾卡", en: "Quorvale" },
  back: { zh: "返回", en: "Back" },
  cancel: { zh: "取消", en: "Cancel" },
  close: { zh: "关闭", en: "Close" },
  confirm: { zh: "确认", en: "Confirm" },
  delete: { zh: "删除", en: "Delete" },
  confirmDelete: { zh: "确认删除", en: "Confirm Delete" },
  edit: { zh: "编辑", en: "Edit" },
  save: { zh: "保存", en: "Save" },
  discard: { zh: "不保存", en: "Discard" },
  saveChanges: { zh: "保存修改吗？", en: "Save your changes?" },
  saveChangesBody: { zh: "离开后，未保存的修改会丢失。", en: "Unsaved changes will be lost if you leave." },
  settings: { zh: "设置", en: "Settings" },
  tapOutsideToClose: { zh: "点击空白处关闭", en: "Tap outside to close" },
  loadFailed: { zh: "加载失败", en: "Load failed" },
  screenFailed: {
    zh: "已保存的内容不受影响。请重试；若仍不行，请检查网络。",
    en: "Everything you saved is safe. Try again, and check the network if that does not help.",
  },
  screenOffline: {
    zh: "没有网络，这里暂时无法加载。其他页面可以继续使用。",
    en: "This can't load without a network. You can still use the other screens.",
  },
  retry: { zh: "重试", en: "Retry" },
  loadMore: { zh: "加载更多", en: "Load more" },
  search: { zh: "搜索", en: "Search" },
  clearSearch: { zh: "清除搜索", en: "Clear the search" },
  less: { zh: "减少", en: "Less" },
  more: { zh: "增加", en: "More" },
  pageOf: (page: number, count: number) => ({
    zh: `第 ${page} 页，共 ${count} 页`,
    en: `Page ${page} of ${count}`,
  }),
  moveItem: (name: string) => ({ zh: `移动 ${name}`, en: `Move ${name}` }),
  moveUp: (name: string) => ({ zh: `上移 ${name}`, en: `Move ${name} up` }),
  moveDown: (name: string) => ({ zh: `下移 ${name}`, en: `Move ${name} down` }),
  movedTo: ({ name, place, count }: { name: string; place: number; count: number }) => ({
    zh: `${name}：第 ${place} 项，共 ${count} 项`,
    en: `${name}: ${place} of ${count}`,
  }),
  /** The space between two words. */
  space: { zh: "空格", en: "Space" },
  /** For a mask without a text of its own. */
  textMask: { zh: "文字遮挡", en: "Text Mask" },
  /** Beyond the daily goal. */
  studyMore: { zh: "再学一些", en: "Study More" },
} satisfies Texts;
