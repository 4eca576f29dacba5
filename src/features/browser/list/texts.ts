import type { Text, Texts } from "../../../core/text/Text";

/** What a batch action works on, such as "1 card" or "5 notes". */
export interface ItemCount {
  readonly unit: "cards" | "notes";
  readonly count: number;
}

const zh = ({ unit, count }: ItemCount) => (unit === "cards" ? `${count} 张卡片` : `${count} 条笔记`);
const unitOf = ({ unit, count }: ItemCount) => (count === 1 ? unit.slice(0, -1) : unit);
const en = (selection: ItemCount) => `${selection.count} ${unitOf(selection)}`;

export const texts = {
  hideSearch: { zh: "收起搜索", en: "Hide search" },

  selectSeveral: { zh: "选择多项", en: "Select multiple" },
  selectAll: { zh: "全选", en: "Select All" },
  deselectAll: { zh: "取消全选", en: "Deselect All" },
  selected: (selection: ItemCount) => ({
    zh: `已选择 ${selection.count} ${selection.unit === "cards" ? "张" : "条"}`,
    en: `Selected ${selection.count}`,
  }),
  selectedLoaded: (selection: ItemCount) => ({
    zh: `已选中当前已加载的 ${zh(selection)}`,
    en: `Selected ${selection.count} loaded ${unitOf(selection)}`,
  }),

  move: { zh: "移动分类", en: "Move" },
  addTags: { zh: "批量打标", en: "Add Tags" },
  master: { zh: "批量达标", en: "Mastered" },
  deleteSelected: { zh: "批量删除", en: "Delete" },

  moved: (selection: ItemCount, deck: Text) => ({
    zh: `已成功将 ${zh(selection)}移动到「${deck.zh}」`,
    en: `Successfully moved ${en(selection)} to "${deck.en}"`,
  }),
  tagsAdded: (selection: ItemCount) => ({
    zh: `已成功为 ${zh(selection)}添加标签`,
    en: `Successfully added tags to ${en(selection)}`,
  }),
  tagged: (selection: ItemCount) => ({
    zh: `已成功更新 ${zh(selection)}的标签`,
    en: `Successfully updated tags for ${en(selection)}`,
  }),
  mastered: (selection: ItemCount) => ({
    zh:
      selection.unit === "cards"
        ? `已成功将 ${zh(selection)}标记为达标`
        : `已成功将 ${zh(selection)}下卡片标记为达标`,
    en:
      selection.unit === "cards"
        ? `Marked ${en(selection)} as mastered`
        : `Marked cards under ${en(selection)} as mastered`,
  }),
  deleted: (selection: ItemCount) => ({
    zh: `已成功删除 ${zh(selection)}`,
    en: `Successfully deleted ${en(selection)}`,
  }),

  reallyDelete: (selection: ItemCount) => ({
    zh: `确定要删除选中的 ${zh(selection)}吗？${selection.unit === "notes" ? "关联的卡片也将被一并删除。" : ""}此操作不可撤销。`,
    en: `Are you sure you want to delete the selected ${en(selection)}? ${selection.unit === "notes" ? "Associated cards will also be deleted. " : ""}This action cannot be undone.`,
  }),

  batchTags: { zh: "批量打标", en: "Add Tags" },
  appendTags: { zh: "追加标签", en: "Append Tags" },
  replaceTags: { zh: "替换标签", en: "Replace Tags" },
  tagMode: { zh: "标签方式", en: "How to change the tags" },
  enterTag: { zh: "输入标签名称", en: "Enter tag name" },
  tagBecomes: (tag: string) => ({
    zh: `标签内的空格会变成下划线：${tag}`,
    en: `Spaces in a tag become underscores: ${tag}`,
  }),
  addTag: { zh: "添加标签", en: "Add this tag" },
  removeTag: (tag: string) => ({ zh: `移除标签 ${tag}`, en: `Remove the tag ${tag}` }),
  chosenTags: { zh: "已选标签", en: "Selected Tags" },
} satisfies Texts;
