import type { Text, Texts } from "../../core/text/Text";

const cards = (count: number) => (count === 1 ? "1 card" : `${count} cards`);
const notes = (count: number) => (count === 1 ? "1 note" : `${count} notes`);

export const texts = {
  beautify: { zh: "AI 模板美化增强", en: "AI Template Beautify" },
  // Lists
  cardTemplates: { zh: "卡片模板", en: "Card Templates" },
  searchTemplates: { zh: "搜索模板", en: "Search templates" },
  searchTemplateName: { zh: "搜索模板名称...", en: "Search template name..." },
  templatesInTotal: (count: number) => ({
    zh: `共 ${count} 个模板`,
    en: count === 1 ? "Total 1 template" : `Total ${count} templates`,
  }),
  noTemplateFound: { zh: "暂无符合条件的卡片模板", en: "No matching card template found" },
  onlyMine: { zh: "仅我的", en: "My Only" },
  newTemplate: { zh: "新建模板", en: "New Template" },
  customTemplate: { zh: "自定义模板", en: "Custom" },
  fieldCount: (count: number) => ({ zh: `${count} 个字段`, en: count === 1 ? "1 field" : `${count} fields` }),
  frontIs: { zh: "正面: ", en: "Front: " },
  backIs: { zh: "背面: ", en: "Back: " },
  emptyFront: { zh: "空正面", en: "Empty Front" },
  emptyBack: { zh: "空背面", en: "Empty Back" },
  usedIn: (count: { cards: number; notes: number }) => ({
    zh: `已用于 ${count.cards} 张卡片 · ${count.notes} 条笔记`,
    en: `Used in ${cards(count.cards)} · ${count.notes} ${count.notes === 1 ? "note" : "notes"}`,
  }),
  needsOwnType: { zh: "先新建一个笔记类型", en: "Create your own note type first" },
  needsOwnTypeBody: {
    zh: "给内置类型加模板，会让以后的每条笔记都多出一张卡片。新建自己的类型，就能随意安排卡片。",
    en: "Adding a template to a built-in type would give every new note an extra card. In your own type, you can set up cards as you like.",
  },
  newNotetype: { zh: "新建类型", en: "New Note Type" },

  // A note type's templates
  noTemplates: { zh: "还没有模板", en: "No templates yet" },
  noTemplatesBody: {
    zh: "你可以创建多个模板，为同一个笔记类型生成不同的卡片",
    en: "Add more templates to make different cards from the same note",
  },
  createTemplate: { zh: "创建模板", en: "Create Template" },
  look: { zh: "查看结构", en: "View Structure" },
  addTemplate: { zh: "新建模板", en: "New Template" },

  // One template
  templateDetails: { zh: "模板详情", en: "Template Details" },
  templateGone: { zh: "该卡片模板已不存在", en: "This card template no longer exists" },
  previewTab: { zh: "卡片预览", en: "Card Preview" },
  notesTab: { zh: "关联笔记", en: "Related Notes" },
  swipeForNotes: { zh: "左右滑动切换笔记", en: "Swipe left/right to switch notes" },
  notesAndCards: (noteCount: number, cardCount: number) => ({
    zh: `共 ${noteCount} 条笔记 · ${cardCount} 张卡片`,
    en: `${notes(noteCount)} · ${cards(cardCount)}`,
  }),
  notesLoaded: (count: number) => ({ zh: `(已加载 ${count})`, en: `(${count} loaded)` }),
  notesLoading: { zh: "(正在加载...)", en: "(loading...)" },
  notesFailed: { zh: "(加载失败)", en: "(load failed)" },
  addNote: { zh: "添加笔记", en: "Add Note" },
  editTemplate: { zh: "编辑模板", en: "Edit Template" },
  deleteTemplate: { zh: "删除卡片模板", en: "Delete Card Template" },
  reallyDeleteTemplate: ({ zh, en }: Text, count: number) => ({
    zh: `确认要删除模板 "${zh}" 吗？该操作将移除此卡片模板${count ? `，并删除它的 ${count} 张卡片及其学习进度` : ""}。`,
    en: `Delete the template "${en}"? This will remove the card template${count ? `, and delete its ${cards(count)} along with your progress on them` : ""}.`,
  }),
  templateDeleted: { zh: "模板已删除", en: "Template deleted" },

  // Editing
  templateName: { zh: "模板名称", en: "Template Name" },
  enterTemplateName: { zh: "输入模板名称...", en: "Enter the template name..." },
  templateNeedsName: { zh: "请输入模板名称", en: "Please enter the template name" },
  templateSaved: { zh: "模板已保存", en: "Template saved" },
  dataType: { zh: "数据类型", en: "Note Type" },
  cardContent: { zh: "卡片内容", en: "Card Content" },
  cardPreview: { zh: "卡片预览", en: "Preview" },
  backToEditing: { zh: "返回编辑", en: "Back to Editing" },
  frontSide: { zh: "正面 (问题)", en: "Front (Question)" },
  backSide: { zh: "背面 (答案)", en: "Back (Answer)" },
  showsNothing: {
    zh: "正面还没有内容，卡片会是空白的。请先添加一个字段。",
    en: "The front is still empty, so cards would be blank. Add a field first.",
  },
  needsClozeField: {
    zh: "填空类型的模板需要一个「填空」字段，否则不会生成卡片。",
    en: 'The template of a cloze type needs a field shown as "Cloze". Without one, no cards are made.',
  },
  emptiesFronts: { zh: "正面会变成空白", en: "Fronts will be empty" },
  emptiesFrontsBody: (count: number) => ({
    zh: `这样保存后，${count} 张卡片的正面会是空白的。`,
    en: `With this change, ${cards(count)} will have nothing on the front.`,
  }),
  hiddenByLook: { zh: "卡片正在使用 AI 美化样式", en: "Your cards are using an AI design" },
  hiddenByLookBody: {
    zh: "保留美化的话，这次修改不会显示。停用后，仍可在「AI 模板美化」里重新应用。",
    en: "It hides this change. If you turn it off, you can apply it again under AI Template Beautify.",
  },
  keepLook: { zh: "保留美化", en: "Keep Design" },
  takeLookOff: { zh: "停用美化", en: "Turn Off" },
  saveFirst: { zh: "先保存模板？", en: "Save the template first?" },
  saveFirstBody: { zh: "AI 会按保存后的模板来美化。", en: "AI works from the saved template." },
  addToBuiltIn: { zh: "添加到内置类型？", en: "Add it to a built-in type?" },
  addToBuiltInBody: ({ zh, en }: Text) => ({
    zh: `以后每条「${zh}」笔记都会多生成一张这个模板的卡片。`,
    en: `Every new "${en}" note will then make one more card with this template.`,
  }),
  addIt: { zh: "添加", en: "Add" },
  existingNotes: { zh: "为已有笔记生成卡片？", en: "Make cards for your notes?" },
  existingNotesBody: (count: number) => ({
    zh: `该类型有 ${count} 条笔记能用上这个模板。要为它们各生成一张这个模板的新卡片吗？`,
    en: `${notes(count)} of this type can use this template. Make a new card for each of them?`,
  }),
  cardsMade: (count: number) => ({ zh: `已生成 ${count} 张卡片`, en: `${cards(count)} made` }),
  makeCards: (count: number) => ({ zh: `生成 ${count} 张`, en: `Make ${cards(count)}` }),

  // Blocks
  addBlock: { zh: "在画布内添加组件", en: "Add to This Side" },
  blockActions: (name: string) => ({ zh: `${name}：更多操作`, en: `More for ${name}` }),
  insertAbove: { zh: "向上插入", en: "Insert Above" },
  insertBelow: { zh: "向下插入", en: "Insert Below" },
  text: { zh: "自定义文本", en: "Text" },
  html: { zh: "静态文本 / HTML", en: "Text / HTML" },
  enterText: { zh: "输入自定义文本...", en: "Enter your text..." },
  clearText: { zh: "清空文本", en: "Clear the Text" },
  divider: { zh: "答案分割线", en: "Answer Divider" },
  lineBreak: { zh: "换行", en: "Line Break" },
  unnamedField: { zh: "未命名字段", en: "Unnamed Field" },
  condition: ({ zh, en }: Text) => ({ zh: `条件块: ${zh}`, en: `Condition: ${en}` }),
  locked: { zh: "原样保留", en: "Kept as is" },
  lockedHelp: {
    zh: "编辑器无法显示这段内容，它会原样保留在卡片里",
    en: "The editor cannot show this as a block. It stays in the card unchanged.",
  },
  blockKind: { zh: "显示方式", en: "How it is shown" },

  // Tag sheet
  fieldsTab: { zh: "卡片字段", en: "Card Fields" },
  variablesTab: { zh: "系统信息", en: "System Info" },
  layoutsTab: { zh: "常用排版", en: "Layout Presets" },
  whatToInsert: { zh: "插入模板内容", en: "Insert Template Content" },
  selectField: { zh: "选择字段", en: "Select Field" },
  displayTiming: { zh: "显示时机", en: "Display Timing" },
  displayEffect: { zh: "显示效果", en: "Display Effect" },
  onlyOnBack: { zh: "（仅背面可用）", en: " (only on the back)" },
  commonLayouts: {
    zh: "常用卡片版式 — 点击选择要插入的排版结构",
    en: "Common layouts — tap one to insert it",
  },
  specialVariables: { zh: "特殊变量", en: "Special" },
} satisfies Texts;
