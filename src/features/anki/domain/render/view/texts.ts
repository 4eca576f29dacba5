import type { Texts } from "../../../../../core/text/Text";

export const texts = {
  nothingToShow: { zh: "无可展示的 HTML 内容", en: "This side of the card is empty" },
  backToTop: { zh: "回到顶部", en: "Back to the top" },

  question: { zh: "问题", en: "Question" },
  answer: { zh: "答案", en: "Answer" },
  extra: { zh: "补充解析", en: "Explanation" },
  correctAnswerCaption: { zh: "正确答案", en: "Correct Answer" },
  explanation: { zh: "解析", en: "Explanation" },

  playSound: (name: string) => ({ zh: `播放 ${name}`, en: `Play ${name}` }),
  speak: (text: string) => ({ zh: `朗读：${text}`, en: `Read aloud: ${text}` }),
  pauseSound: { zh: "暂停播放", en: "Pause" },
  stopSound: { zh: "停止播放", en: "Stop" },
  soundFailed: (name: string) => ({ zh: `无法播放：${name}`, en: `Cannot play ${name}` }),

  pictureMissing: (name: string) => ({ zh: `图片未找到: ${name}`, en: `Picture not found: ${name}` }),
  pictureFailed: { zh: "图片加载失败", en: "Failed to load image" },
  pictureFromWeb: { zh: "网络图片，点按加载", en: "Picture from the web. Tap to load" },
  openPage: { zh: "打开这个网页？", en: "Open this web page?" },
  open: { zh: "打开", en: "Open" },
  enlargePicture: { zh: "放大图片", en: "Enlarge the picture" },
  removePicture: { zh: "移除图片", en: "Remove the picture" },

  toggleMask: (number: number) => ({ zh: `遮罩 ${number}`, en: `Mask ${number}` }),
  toggleMasks: { zh: "切换遮罩", en: "Toggle Masks" },

  showHint: { zh: "显示提示", en: "Show Hint" },
  showHintOf: (field: string) => ({ zh: `显示${field}`, en: `Show ${field}` }),
  revealBlank: (hint: string) => ({
    zh: hint ? `填空，提示：${hint}。点按显示答案` : "填空。点按显示答案",
    en: hint ? `Blank, hint: ${hint}. Tap to reveal` : "Blank. Tap to reveal",
  }),
  hideBlank: { zh: "隐藏答案", en: "Hide the answer" },
  blankAnswer: { zh: "答案", en: "ANSWER" },

  typeYourAnswer: { zh: "请输入你的答案...", en: "Type your answer..." },
  typeBlank: (number: number) => ({ zh: `第 ${number} 空`, en: `Blank ${number}` }),
  clear: { zh: "清除", en: "Clear" },
  checkAnswer: { zh: "核对答案", en: "Check Answer" },
  fullyCorrect: { zh: "完全正确: ", en: "Fully Correct: " },
  yourAnswer: { zh: "你的答案", en: "Your Answer" },

  correct: { zh: "回答正确", en: "Correct" },
  incorrect: { zh: "回答错误", en: "Incorrect" },
  unanswered: { zh: "未作答", en: "Unanswered" },
  yourChoice: (label: string) => ({ zh: `你的选择: ${label}`, en: `Your choice: ${label}` }),
  correctAnswer: (label: string) => ({ zh: `正确答案: ${label}`, en: `Correct answer: ${label}` }),
  viewOptions: { zh: "查看选项", en: "View Options" },
  collapseOptions: { zh: "收起选项", en: "Collapse Options" },

  copyCode: { zh: "复制代码", en: "Copy the code" },
  copied: { zh: "已复制", en: "Copied" },
  copyFailed: { zh: "无法复制到剪贴板", en: "Cannot copy to the clipboard" },

  stem: { zh: "题干", en: "Question" },
  stemBadge: { zh: "问", en: "Q" },
  optionsAndAnswer: { zh: "选项与正确答案", en: "Options & Correct Answer" },
  optionsBadge: { zh: "选", en: "O" },
  answerExplanation: { zh: "答案解析", en: "Explanation" },
  explanationBadge: { zh: "析", en: "E" },
  empty: { zh: "（空）", en: "(Empty)" },
  emptyOption: { zh: "（空选项）", en: "(Empty option)" },
  noExplanation: { zh: "（暂无解析）", en: "(No explanation yet)" },

  guideFront: { zh: "这是正面（问题）", en: "This is the front (question)" },
  guideFrontHint: { zh: "先在脑海中主动回想答案", en: "Recall the answer in your mind first" },
  guideBack: { zh: "这是背面（答案）", en: "This is the back (answer)" },
  guideBackHint: { zh: "对比记忆后滑动或评级", en: "Swipe or rate after comparing" },
} satisfies Texts;
