import type { Text, Texts } from "../../../core/text/Text";

export const cardTexts = {
  beautify: { zh: "AI 模板美化", en: "AI Template Beautification" },
  // Kinds of content and states of a card
  imageOcclusion: { zh: "遮罩", en: "Occlusion" },
  cloze: { zh: "挖空", en: "Cloze" },
  video: { zh: "视频", en: "Video" },
  image: { zh: "图片", en: "Image" },
  audio: { zh: "音频", en: "Audio" },
  tts: { zh: "TTS", en: "TTS" },
  latex: { zh: "公式", en: "Formula" },
  code: { zh: "代码", en: "Code" },
  maskedPicture: { zh: "图像遮挡卡片", en: "Image mask card" },
  onlyPicture: { zh: "[图片]", en: "[Image]" },
  onlyAudio: { zh: "[音频]", en: "[Audio]" },
  onlyTts: { zh: "[TTS]", en: "[TTS]" },
  untitledNote: { zh: "(无标题笔记)", en: "(Untitled Note)" },

  // Filters and layouts
  all: { zh: "全部", en: "All" },
  newCards: { zh: "新卡", en: "New" },
  cardStates: { zh: "卡片状态", en: "Card states" },
  showAsGrid: { zh: "显示为卡片", en: "Show as cards" },
  showAsRows: { zh: "显示为列表", en: "Show as a list" },
  showCards: { zh: "显示卡片", en: "Show the cards" },
  showSubdecks: { zh: "显示子卡包", en: "Show the sub-decks" },
  searchCards: { zh: "搜索卡片...", en: "Search cards..." },
  searchDecks: { zh: "搜索卡包...", en: "Search decks..." },

  // A deck's page
  startLearning: { zh: "开始学习", en: "Start Learning" },
  deckGone: { zh: "该卡包已不存在", en: "This deck no longer exists" },
  suspendedInDeck: (count: number) => ({
    zh: `${count} 张卡片已暂停，学习时不会出现`,
    en: count === 1 ? "1 card is paused and won't come up" : `${count} cards are paused and won't come up`,
  }),
  suspendedCard: {
    zh: "这张卡片已暂停，学习时不会出现",
    en: "This card is paused and won't come up",
  },
  resume: { zh: "恢复学习", en: "Resume" },
  reallyResume: (count: number) => ({
    zh: `恢复学习这 ${count} 张卡片？它们会按每日上限重新出现。`,
    en: `${count === 1 ? "Study this card again? It" : `Study these ${count} cards again? They`} will come up within the daily limits.`,
  }),
  resumed: (count: number) => ({
    zh: `${count} 张卡片已恢复学习`,
    en: count === 1 ? "1 card will be studied again" : `${count} cards will be studied again`,
  }),
  noCardsHere: { zh: "这个卡包里还没有卡片", en: "No cards in this deck yet" },
  noMatchingCards: { zh: "没有匹配的卡片", en: "No matching cards" },
  noMatchingCardsBody: { zh: "换个关键词或筛选条件试试。", en: "Try another word or filter." },

  // My Cards
  myCards: { zh: "我的卡片", en: "My Cards" },
  decks: { zh: "卡包", en: "Decks" },
  cards: { zh: "卡片", en: "Cards" },
  shown: { zh: "显示内容", en: "Show" },
  cardsInTotal: (count: number) => ({
    zh: `共 ${count} 张卡片`,
    en: count === 1 ? "1 card in total" : `${count} cards in total`,
  }),
  foundAmongCards: (count: number) => ({
    zh: `有 ${count} 张卡片符合搜索`,
    en: count === 1 ? "1 card matches your search." : `${count} cards match your search.`,
  }),
  showFoundCards: { zh: "查看卡片", en: "Show Cards" },
  decksInTotal: (count: number) => ({
    zh: `共 ${count} 个卡包`,
    en: count === 1 ? "1 deck in total" : `${count} decks in total`,
  }),
  noCards: { zh: "暂无卡片", en: "No cards yet" },
  createFirstCard: {
    zh: "点击下方按钮创建你的第一张卡片",
    en: "Tap the button below to create your first card",
  },
  createCard: { zh: "新建卡片", en: "New Card" },
  createDeck: { zh: "新建卡包", en: "Create Deck" },
  importDeck: { zh: "导入卡包", en: "Import Deck" },
  filterByDeck: { zh: "选择卡包筛选", en: "Filter by Deck" },
  allDecks: { zh: "全部卡包", en: "All Decks" },

  // A card's page
  detail: { zh: "详情", en: "Detail" },
  diagnostics: { zh: "诊断", en: "Diagnostics" },
  cardDetail: { zh: "卡片详情", en: "Card Detail" },
  cardGone: { zh: "未找到卡片详情", en: "This card no longer exists" },
  defaultDeck: { zh: "默认卡包", en: "Default Deck" },
  previousCard: { zh: "上一张", en: "Previous card" },
  nextCard: { zh: "下一张", en: "Next card" },
  flipCard: { zh: "翻面", en: "Flip" },
  fields: { zh: "字段内容", en: "Fields" },
  unnamedField: (number: number) => ({ zh: `字段 ${number}`, en: `Field ${number}` }),
  emptyField: { zh: "（空）", en: "(empty)" },
  more: { zh: "更多操作", en: "More" },
  reallyDeleteCard: {
    zh: "确定要删除这张卡片吗？此操作不可撤销。",
    en: "Are you sure you want to delete this card? This action cannot be undone.",
  },
  cardDeleted: { zh: "已成功删除卡片", en: "Successfully deleted card" },

  // The learner's own note on a card
  myNotes: { zh: "我的笔记", en: "My Notes" },
  addNote: { zh: "添加笔记", en: "Add Note" },
  noNoteYet: { zh: "点击添加卡片个人学习笔记/批注...", en: "Tap to add personal study notes..." },
  editNoteTitle: { zh: "编辑笔记/心得", en: "Edit Note" },
  noteHint: {
    zh: "记录该卡片的记忆要点、理解技巧或学习批注...",
    en: "Record key points, memory tips, or learning annotations...",
  },
  notSavedYet: { zh: "未保存", en: "Not saved yet" },

  // A note's page
  noteDetails: { zh: "笔记详情", en: "Note Details" },
  noteGone: { zh: "未找到对应的笔记", en: "This note no longer exists" },
  ofNotetype: ({ zh, en }: Text) => ({ zh: `笔记类型：${zh}`, en: `Note type: ${en}` }),
  madeCards: { zh: "生成卡片", en: "Cards" },
  dueCards: { zh: "待复习", en: "Due" },
  fieldNumber: { zh: "字段数", en: "Fields" },
  moreFields: { zh: "追加字段", en: "More fields" },
  noteContent: { zh: "笔记内容", en: "Note Content" },
  cardTemplate: { zh: "卡片模板", en: "Card Template" },
  editNote: { zh: "编辑笔记", en: "Edit Note" },
  deleteNote: { zh: "删除笔记", en: "Delete Note" },
  reallyDeleteNote: {
    zh: "确定要删除这条笔记吗？删除后关联的卡片也将被一并删除，且不可恢复。",
    en: "Are you sure you want to delete this note? Associated cards will also be deleted and cannot be recovered.",
  },
  noteDeleted: { zh: "删除笔记成功", en: "Note deleted successfully" },

  // Templates of a note
  notetypeGone: { zh: "笔记类型不存在", en: "The note type is missing" },
  notetypeGoneBody: {
    zh: "该笔记引用的笔记类型已被删除或丢失，无法显示与管理卡片模板。",
    en: "The note type of this note was deleted or lost, so its card templates cannot be shown.",
  },
  noTemplates: { zh: "暂无卡片模板", en: "No card templates yet" },
  noTemplatesBody: {
    zh: "当前笔记类型下没有定义任何卡片模板。",
    en: "This note type has no card templates.",
  },
  templateList: (count: number) => ({ zh: `模板列表 (${count}个)`, en: `Templates (${count})` }),
  swipeTemplates: { zh: "左右滑动切换模板", en: "Swipe left/right to switch templates" },
  targetDeck: (name: string) => ({ zh: `目标卡包: ${name}`, en: `Deck: ${name}` }),
  unknownDeck: (id: number) => ({ zh: `目标卡包: 默认卡包 (${id})`, en: `Deck: Default Deck (${id})` }),
  unlink: { zh: "取消关联", en: "Unlink" },
  notLinked: { zh: "未关联", en: "Not linked" },
  noDeckNoCard: { zh: "未绑定卡包 (无对应卡片)", en: "No deck, so no card" },
  link: { zh: "关联卡包", en: "Link to Deck" },
  openTemplate: { zh: "编辑卡片模板", en: "Edit Card Template" },
  reverseOn: { zh: "已启用反向卡", en: "Reversed card enabled" },
  reverseOff: { zh: "未启用反向卡", en: "Reversed card not enabled" },
  frontEmpty: {
    zh: "这张卡片的正面会是空白的。请先编辑笔记，填好对应的字段。",
    en: "The front of this card would be empty. Edit the note and fill its fields first.",
  },
  linked: (deck: Text) => ({
    zh: `已关联模板并生成卡片至「${deck.zh}」`,
    en: `Template linked. Its card is in "${deck.en}"`,
  }),
  confirmUnlink: { zh: "确认取消关联？", en: "Unlink this template?" },
  confirmUnlinkBody: {
    zh: "取消关联后，该模板生成的卡片及其学习进度将被删除。",
    en: "The cards made by this template will be deleted, along with your progress on them.",
  },
  doUnlink: { zh: "确认取消关联", en: "Unlink" },
  unlinked: {
    zh: "已取消模板关联并删除对应卡片",
    en: "Template unlinked and its card deleted",
  },

  // Note management
  noteManagement: { zh: "笔记管理", en: "Note Management" },
  searchNotes: { zh: "搜索笔记", en: "Search notes" },
  searchNoteContent: { zh: "搜索笔记内容...", en: "Search note content..." },
  notesInTotal: (count: number) => ({
    zh: `共 ${count} 条笔记`,
    en: count === 1 ? "1 note in total" : `${count} notes in total`,
  }),
  noMatchingNotes: { zh: "暂无匹配的笔记", en: "No matching notes" },
  newNote: { zh: "新建笔记", en: "New Note" },
  notesOfType: { zh: "只看某种笔记类型", en: "Notes of one type only" },
  noNoteData: { zh: "暂无笔记数据", en: "No note data yet" },
  noNoteDataBody: {
    zh: "使用此类型的笔记将在此处集中展现",
    en: "Notes created with this type will be gathered here",
  },
  cardCount: (count: number) => ({ zh: `${count} 张卡片`, en: count === 1 ? "1 card" : `${count} cards` }),
  templatesAndCards: (templates: number, cards: number) => ({
    zh: `${templates} 模板 · ${cards} 卡片`,
    en: `${templates === 1 ? "1 template" : `${templates} templates`} · ${cards === 1 ? "1 card" : `${cards} cards`}`,
  }),
  yearsAgo: (count: number) => ({
    zh: `${count}年前`,
    en: count === 1 ? "1 year ago" : `${count} years ago`,
  }),
  monthsAgo: (count: number) => ({
    zh: `${count}个月前`,
    en: count === 1 ? "1 month ago" : `${count} months ago`,
  }),
  daysAgo: (count: number) => ({ zh: `${count}天前`, en: count === 1 ? "1 day ago" : `${count} days ago` }),
  hoursAgo: (count: number) => ({
    zh: `${count}小时前`,
    en: count === 1 ? "1 hour ago" : `${count} hours ago`,
  }),
  minutesAgo: (count: number) => ({
    zh: `${count}分钟前`,
    en: count === 1 ? "1 minute ago" : `${count} minutes ago`,
  }),
  justNow: { zh: "刚刚", en: "Just now" },
} satisfies Texts;
