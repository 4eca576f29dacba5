import type { Text, Texts } from "../../../core/text/Text";

const notes = (count: number) => (count === 1 ? "1 note" : `${count} notes`);
const cards = (count: number) => (count === 1 ? "1 card" : `${count} cards`);

export const texts = {
  // All types
  allTypes: { zh: "全部类型", en: "All Types" },
  searchNotetypes: { zh: "搜索笔记类型", en: "Search note types" },
  newNotetype: { zh: "新建类型", en: "New Note Type" },
  customNotetype: { zh: "自定义笔记类型", en: "Custom note type" },
  counts: (parts: { fields: number; templates: number; notes: number }) => ({
    zh: `${parts.fields} 字段 · ${parts.templates} 模板 · ${parts.notes ? `${parts.notes} 笔记` : "暂无笔记"}`,
    en: [
      parts.fields === 1 ? "1 field" : `${parts.fields} fields`,
      parts.templates === 1 ? "1 template" : `${parts.templates} templates`,
      parts.notes ? notes(parts.notes) : "No notes yet",
    ].join(" · "),
  }),

  // One type
  notetypeDetails: { zh: "笔记类型详情", en: "Note Type Details" },
  notetypeGone: { zh: "该笔记类型已不存在", en: "This note type no longer exists" },
  fieldsTab: { zh: "字段结构", en: "Fields" },
  templatesTab: { zh: "卡片模板", en: "Card Template" },
  notesTab: { zh: "关联笔记", en: "Related Notes" },
  templateCount: (count: number) => ({
    zh: `${count} 模板`,
    en: count === 1 ? "1 template" : `${count} templates`,
  }),
  promptCount: (count: number) => ({
    zh: `${count} 提示词`,
    en: count === 1 ? "1 prompt" : `${count} prompts`,
  }),
  managePrompts: { zh: "管理 AI 提示词 (Prompt)", en: "AI Prompts" },
  noteCount: (count: number) => ({ zh: `${count} 个笔记`, en: notes(count) }),
  editNotetype: { zh: "编辑类型", en: "Edit Type" },
  editThisNotetype: { zh: "编辑笔记类型", en: "Edit Note Type" },
  deleteThisNotetype: { zh: "删除笔记类型", en: "Delete Note Type" },
  moreActions: { zh: "更多操作", en: "More" },
  builtInStays: { zh: "内置笔记类型不可删除", en: "Built-in note types cannot be deleted" },
  deleteNotetype: { zh: "删除卡片类型", en: "Delete Note Type" },
  reallyDeleteNotetype: ({ zh, en }: Text, noteCount: number, cardCount: number) => ({
    zh: `确认要删除类型 "${zh}" 吗？关联的卡片与笔记将被一并清理（${cardCount} 张卡片，${noteCount} 条笔记），学习进度也会清除。`,
    en: `Are you sure you want to delete the type "${en}"? Related cards and notes will also be removed (${cards(cardCount)}, ${notes(noteCount)}), along with your progress on them.`,
  }),
  reallyDeleteUnused: ({ zh, en }: Text) => ({
    zh: `确认要删除类型 "${zh}" 吗？还没有笔记使用它。`,
    en: `Are you sure you want to delete the type "${en}"? No note uses it.`,
  }),
  notetypeDeleted: { zh: "已删除类型", en: "Type deleted" },

  // Fields
  fieldTotal: (count: number) => ({
    zh: `共 ${count} 个字段`,
    en: count === 1 ? "1 field" : `${count} fields`,
  }),
  addField: { zh: "添加字段", en: "Add Field" },
  fieldsUpdated: { zh: "字段布局已更新", en: "Field layout updated" },
  fieldOptionsOf: (name: string) => ({ zh: `${name} 的选项`, en: `Options of ${name}` }),
  fieldOptions: { zh: "字段高级属性配置", en: "Field Options" },
  applyOptions: { zh: "应用并保存配置", en: "Apply and Save" },
  stickyBadge: { zh: "粘性", en: "Sticky" },
  collapsedBadge: { zh: "默认折叠", en: "Collapsed" },
  lockedBadge: { zh: "受保护", en: "Protected" },

  // Editing a type
  editTitle: { zh: "编辑笔记类型", en: "Edit Note Type" },
  basicProperties: { zh: "基本属性配置", en: "Basic Properties" },
  notetypeName: { zh: "笔记类型名称", en: "Note Type Name" },
  notetypeNameExample: {
    zh: "如：基础问答、英汉词汇、代码记忆",
    en: "e.g., Basic, Vocabulary, Code Memory",
  },
  notetypeNeedsName: { zh: "请输入笔记类型名称", en: "Please enter note type name" },
  clozeMode: { zh: "填空/挖空模式", en: "Fill-in-the-blank / Cloze Mode" },
  clozeModeHelp: {
    zh: "根据挖空或图片遮挡数量，自动生成多张卡片",
    en: "Auto-generate cards based on cloze deletions or image occlusions",
  },
  noClozeTemplate: {
    zh: "该类型的模板没有挖空字段，无法开启填空模式。可用「复用模板」换成填空模板。",
    en: 'No template of this type has cloze fields. Use "Reuse Template" to copy one that does.',
  },
  clozeTemplate: {
    zh: "该类型的模板依赖挖空，无法关闭填空模式。可用「复用模板」换成其他模板。",
    en: 'The template of this type needs cloze fields. Use "Reuse Template" to copy one that does not.',
  },
  defaultDeck: { zh: "默认归属卡包", en: "Default Deck" },
  noDefaultDeck: { zh: "未指定", en: "None" },
  clearDeck: { zh: "不指定卡包", en: "No default deck" },
  fieldList: { zh: "字段列表配置", en: "Fields Configuration" },
  reuseTemplate: { zh: "复用模板", en: "Reuse Template" },
  builtInFieldsStay: {
    zh: "内置类型自带的字段是固定的。想自己安排字段，请新建类型并「复用模板」。",
    en: "Fields of a built-in type are fixed. To arrange your own, create a new type and reuse this one's template.",
  },
  addNewField: { zh: "添加新字段", en: "Add New Field" },
  newFieldName: (number: number) => ({ zh: `字段 ${number}`, en: `Field ${number}` }),
  fieldName: { zh: "字段名称", en: "Field Name" },
  fieldDescription: { zh: "字段说明/用途（可选）", en: "Field description (optional)" },
  removeField: (name: string) => ({ zh: `删除字段 ${name}`, en: `Remove the field ${name}` }),
  fieldNeedsName: { zh: "请输入字段名称", en: "Enter a field name" },
  fieldNameTaken: (name: string) => ({
    zh: `已有名为「${name}」的字段`,
    en: `There is already a field named "${name}"`,
  }),
  fieldNameSigns: {
    zh: '字段名称不能包含 { } : "，也不能以 # ^ / 开头',
    en: "A field name can't contain { } : \" or begin with # ^ /",
  },
  removeProtected: { zh: "删除受保护字段", en: "Remove Protected Field" },
  reallyRemoveProtected: (name: string, title: string) => ({
    zh: `字段"${name}"是该类型的核心字段，删除后此笔记类型将不再符合原始分类（${title}）的要求，其类型标识将重置为"自定义"。确定要删除吗？`,
    en: `Field "${name}" is a core field of this type. Removing it will break the original "${title}" classification, and the type will be reset to "Custom". Continue?`,
  }),
  confirmRemoval: (name: string) => ({ zh: `"${name}" 确认删除？`, en: `"${name}" Confirm Delete?` }),
  kindReset: {
    zh: "字段结构已变更，笔记类型已重置为自定义类型",
    en: "Field structure changed — note type has been reset to Custom",
  },
  inherit: { zh: "继承配置确认", en: "Inherit Configuration Confirmation" },
  reallyInherit: (name: string) => ({
    zh: `选择应用 "${name}" 的配置将覆盖当前的字段列表和填空题设置，确定要继续吗？`,
    en: `Applying "${name}" configuration will overwrite current field list and cloze settings. Are you sure you want to continue?`,
  }),
  override: { zh: "确定覆盖", en: "Confirm Override" },
  losses: ({
    notes: noteCount,
    cards: cardCount,
    questions,
    looks,
  }: Record<"notes" | "cards" | "questions" | "looks", number>) => ({
    zh: [
      noteCount && `${noteCount} 条笔记会失去被删字段中的文字`,
      cardCount && `${cardCount} 张卡片连同学习进度会被删除`,
      questions && `${questions} 张卡片的正面会变成空白`,
      looks && `${looks} 个模板的 AI 美化会被删除`,
    ]
      .filter(Boolean)
      .join("，")
      .concat("。"),
    en: [
      noteCount && `${notes(noteCount)} will lose the text of a removed field.`,
      cardCount && `${cards(cardCount)} will be deleted, along with your progress on them.`,
      questions && `${cards(questions)} will have an empty front.`,
      looks && `The AI design of ${looks === 1 ? "1 template" : `${looks} templates`} will be deleted.`,
    ]
      .filter(Boolean)
      .join(" "),
  }),
  confirmLosses: { zh: "确定保存？", en: "Save anyway?" },
  saveAnyway: { zh: "仍然保存", en: "Save Anyway" },
  created: { zh: "创建成功", en: "Created successfully" },
  saved: { zh: "修改成功", en: "Saved successfully" },
  movingTexts: { zh: "正在整理笔记内容", en: "Updating your notes" },
} satisfies Texts;
