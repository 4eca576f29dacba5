import type { Texts } from "../../core/text/Text";

export const texts = {
  // The market
  searchHint: { zh: "搜索卡包、知识领域、作者...", en: "Search decks, topics, creators..." },
  sections: { zh: "广场栏目", en: "Parts of the market" },
  recommend: { zh: "推荐", en: "Featured" },
  category: { zh: "分类", en: "Categories" },
  rank: { zh: "榜单", en: "Rankings" },
  order: { zh: "排序", en: "Order" },
  hot: { zh: "最热", en: "Hot" },
  latest: { zh: "最新", en: "Latest" },
  composite: { zh: "综合", en: "All" },
  rating: { zh: "评分最高", en: "Top Rated" },
  all: { zh: "全部", en: "All" },
  allOf: (name: string) => ({ zh: `全部${name}`, en: `All ${name}` }),
  noDecks: { zh: "未找到匹配的卡包", en: "No matching decks found" },
  noMore: { zh: "没有更多了", en: "No more items" },
  featured: { zh: "限时推荐", en: "Featured" },
  startLearning: { zh: "立即学习", en: "Start Learning" },
  curated: { zh: "官方精选", en: "Curated" },
  cards: (count: number) => ({ zh: `${count} 张卡片`, en: count === 1 ? "1 card" : `${count} cards` }),
  learners: (count: string) => ({ zh: `${count} 人在学`, en: `${count} learners` }),
  curatedCards: (count: number) => ({
    zh: `${count} 张精品卡片 · 体系化巩固复习`,
    en: `${count} curated cards · Systematic review`,
  }),

  // Search
  results: { zh: "搜索结果", en: "What was found" },
  decks: { zh: "卡包", en: "Decks" },
  creators: { zh: "创作者", en: "Creators" },
  relatedCreators: { zh: "相关创作者 / 发行商", en: "Creators / Publishers" },
  matchingDecks: { zh: "相关卡包", en: "Matching Decks" },
  viewAll: { zh: "查看全部", en: "View all" },
  nothingFound: (keyword: string) => ({
    zh: `未找到与"${keyword}"相关的卡包或创作者`,
    en: `No decks or creators found for "${keyword}"`,
  }),

  // Rankings
  bestseller: { zh: "热销榜单", en: "Bestsellers" },
  bestsellerDetail: { zh: "热门爆款 · 口碑精选", en: "Popular Hits · Top Picks" },
  bestsellerTab: { zh: "畅销", en: "Bestsellers" },
  exam: { zh: "考试专区", en: "Exam Zone" },
  examDetail: { zh: "直击考点 · 高效冲刺", en: "Key Concepts · Exam Sprint" },
  examTab: { zh: "考试", en: "Exams" },
  author: { zh: "创作者榜", en: "Top Creators" },
  authorDetail: { zh: "优选名师 · 口碑保障", en: "Top Instructors · Trusted Quality" },
  authorTab: { zh: "创作者", en: "Creators" },
  emptyRanking: { zh: "该榜单暂无卡包", en: "No decks in this ranking yet" },
  noCreators: { zh: "暂无创作者数据", en: "No creators data yet" },

  // A deck
  report: { zh: "举报", en: "Report" },
  points: { zh: "分", en: "Pts" },
  more: { zh: "展开", en: "More" },
  less: { zh: "收起", en: "Less" },
  cardsTab: { zh: "卡片", en: "Cards" },
  ratingsTab: { zh: "评分", en: "Ratings" },
  parts: { zh: "卡包内容", en: "About this deck" },
  previewOnline: { zh: "在线预览", en: "Preview online" },
  importAndLearn: { zh: "导入学习", en: "Import & Learn" },
  deckDetails: { zh: "卡包详情", en: "Deck Details" },
  studyNow: { zh: "立即学习", en: "Study Now" },
  noPreview: { zh: "该卡包暂无卡片", en: "No cards in this deck" },
  installed: (name: string) => ({
    zh: `「${name}」已下载，可以开始学习`,
    en: `"${name}" is here and ready to study`,
  }),
  installFailed: ({ zh, en }: { zh: string; en: string }) => ({
    zh: `下载失败：${zh}`,
    en: `The deck could not be installed: ${en}`,
  }),
  otherInstalling: {
    zh: "正在安装另一个卡包，请稍候",
    en: "Another deck is being installed. Please wait a moment.",
  },

  // Installing
  preparing: { zh: "正在准备安装…", en: "Preparing to install…" },
  fetchingInfo: { zh: "正在获取卡包信息…", en: "Fetching deck info…" },
  downloading: { zh: "正在下载卡包…", en: "Downloading deck…" },
  parsing: { zh: "正在解析卡包…", en: "Parsing deck…" },
  writing: { zh: "正在写入学习库…", en: "Writing to library…" },
  withPercent: ({ zh, en }: { zh: string; en: string }, percent: number) => ({
    zh: `${zh} ${percent}%`,
    en: `${en} ${percent}%`,
  }),
  noPackage: (name: string) => ({
    zh: `卡包「${name}」尚未生成离线资源包，无法导入学习`,
    en: `There is no package of "${name}" to install yet`,
  }),

  // Ratings
  allRatings: { zh: "全部评分", en: "All Ratings" },
  noRatings: { zh: "暂无评分", en: "No ratings yet" },
  beFirst: { zh: "快来成为第一个评分的人吧", en: "Be the first to rate!" },
  myRating: { zh: "我的评分", en: "My rating" },
  rateDeck: { zh: "为卡包评分", en: "Rate this deck" },
  rateThis: { zh: "为这个卡包评分", en: "Rate this deck" },
  tapStars: { zh: "轻触星星完成评分", en: "Tap a star" },
  stars: (count: number) => ({ zh: `${count} 星`, en: count === 1 ? "1 star" : `${count} stars` }),
  submitRating: { zh: "提交评分", en: "Submit" },
  rated: { zh: "评分成功", en: "Thank you for rating" },
  anonymous: { zh: "匿名用户", en: "Somebody" },
  loadMore: { zh: "加载更多", en: "Load more" },

  // Reports
  reportDeck: { zh: "举报卡包", en: "Report Deck" },
  violation: { zh: "请选择违规类型", en: "Please select violation type" },
  description: { zh: "详细说明（选填）", en: "Detailed Description (Optional)" },
  descriptionHint: {
    zh: "请提供更多违规线索或卡片位置，以便管理员快速核实...",
    en: "Please provide more clues or card locations for quick verification...",
  },
  submitReport: { zh: "确认提交", en: "Confirm & Submit" },
  reported: {
    zh: "举报已提交，平台将在24小时内核实处理",
    en: "Report submitted. We will review within 24 hours.",
  },
  resolution: { zh: "举报处置结果", en: "Report Resolution" },
  officialReply: { zh: "官方答复", en: "Official Reply" },
  reportedDeck: { zh: "被举报卡包", en: "Reported Deck" },
  viewDeck: { zh: "查看卡包", en: "View Deck" },
  evidence: { zh: "我的举报凭证", en: "My Report Evidence" },
  noDescription: { zh: "未填写补充描述", en: "No additional description provided" },
  submittedAt: (time: string) => ({ zh: `提交于 ${time}`, en: `Submitted ${time}` }),
  unknownDeck: { zh: "未知卡包", en: "Unknown deck" },

  // Creators
  creatorProfile: { zh: "创作者主页", en: "Creator Profile" },
  creator: { zh: "创作者", en: "Creator" },
  verified: { zh: "已认证", en: "Verified" },
  students: { zh: "学员总数", en: "Students" },
  goodRating: { zh: "综合好评", en: "Rating" },
  about: { zh: "简介", en: "About" },
  noBio: { zh: "该创作者暂未填写简介。", en: "No bio provided yet." },
  contact: { zh: "联系方式", en: "Contact Information" },
  copied: (label: string) => ({ zh: `${label}已复制`, en: `${label} copied` }),
  email: { zh: "联系邮箱", en: "Email" },
  website: { zh: "官方主页", en: "Website" },
  noPublished: { zh: "暂无已上架的卡包", en: "No published decks yet" },

  // My courses
  myCourses: { zh: "我的课程", en: "My Courses" },
  loginForCourses: { zh: "登录后查看我的课程", en: "Log in to view your courses" },
  loginForCoursesDetail: {
    zh: "从广场安装过的卡包会显示在这里，换手机也找得到。",
    en: "The decks that you installed from the market are listed here, on every phone.",
  },
  logIn: { zh: "去登录", en: "Log In" },
  noCourses: { zh: "还没有课程", en: "No courses yet" },
  noCoursesDetail: {
    zh: "去市场广场逛逛，获取你的第一个课程卡包吧",
    en: "Visit the Market and get your first course deck",
  },
  toMarket: { zh: "去逛逛", en: "Go to Market" },
  searchCourses: { zh: "搜索课程名称...", en: "Search course name..." },
  noMatchingCourses: { zh: "未找到相关课程", en: "No matching courses found" },
  learning: { zh: "在学", en: "Learning" },
  completed: { zh: "已学完", en: "Completed" },
  shownCourses: { zh: "显示哪些课程", en: "Which courses" },
  enrolled: (count: number) => ({ zh: `${count} 门课`, en: count === 1 ? "1 course" : `${count} courses` }),
  courseFigures: (due: number, mastered: number) => ({
    zh: `今日待复习 ${due} 张 · 已学 ${mastered} 个卡片`,
    en: `${due} cards due today · ${mastered} learned`,
  }),
  notDownloaded: { zh: "未下载", en: "Not downloaded" },
  notStarted: { zh: "未开始", en: "Not started" },
  inProgress: { zh: "进行中", en: "In Progress" },
  due: (count: number) => ({ zh: `待复习 ${count} 张`, en: `${count} due` }),
  learned: (mastered: number, total: number) => ({
    zh: `已学 ${mastered}/${total} 张`,
    en: `Learned ${mastered}/${total} cards`,
  }),
  noneShown: { zh: "这里还没有课程", en: "No courses here yet" },

  // Home
  recommendedForYou: { zh: "猜你喜欢", en: "Recommended for You" },
} satisfies Texts;
