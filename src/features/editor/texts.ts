import type { Texts } from "../../core/text/Text";

export const texts = {
  wordSplit: { zh: "大爆炸选词", en: "Big Bang Split" },
  wordSplitHint: { zh: "点选或滑动选词", en: "Tap words, or slide over them" },
  selectedWords: (count: number, total: number) => ({
    zh: `已选 ${count}/${total}`,
    en: `Selected ${count}/${total}`,
  }),
  selectAll: { zh: "全选", en: "Select All" },
  invert: { zh: "反选", en: "Invert" },
  clear: { zh: "清空", en: "Clear" },
  done: (count: number) => ({
    zh: count > 0 ? `完成 (${count})` : "完成",
    en: count > 0 ? `Done (${count})` : "Done",
  }),

  insertFormula: { zh: "插入公式", en: "Insert Formula" },
  editFormula: { zh: "编辑公式", en: "Edit Formula" },
  editFormulaOf: (latex: string) => ({ zh: `编辑公式 ${latex}`, en: `Edit the formula ${latex}` }),
  enterLatex: { zh: "输入 LaTeX 公式（例：\\frac{1}{2}）", en: "Enter LaTeX formula (e.g. \\frac{1}{2})" },
  latexHint: { zh: "例：\\frac{1}{2}", en: "e.g. \\frac{1}{2}" },
  saveChanges: { zh: "保存修改", en: "Save Changes" },

  needsFront: { zh: "请填写正面/问题", en: "Write the front or the question first" },
  needsPicture: { zh: "请先选择一张图片", en: "Choose a picture first" },
  needsMask: { zh: "请在图片上至少画一个遮罩", en: "Cover at least one part of the picture" },
  needsOptions: { zh: "选择题至少需要填写 2 个选项", en: "A choice question needs at least 2 options" },
  needsAnswer: { zh: "请选择或设置正确答案", en: "Mark the right answer: tap its letter" },
  emptyAnswer: (letter: string) => ({
    zh: `正确答案 ${letter} 的选项还是空的`,
    en: `Option ${letter} is marked as right, but it is empty`,
  }),
  chooseDeck: { zh: "请选择保存的卡包", en: "Choose the deck for this card" },
  chooseNotetype: { zh: "请选择模板", en: "Choose a note type" },
} satisfies Texts;
