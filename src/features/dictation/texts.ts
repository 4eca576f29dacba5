import type { Texts } from "../../core/text/Text";

export const stageTexts = {
  preparing: { zh: "正在准备下载语音模型...", en: "Preparing voice model download..." },
  downloading: { zh: "正在下载语音模型...", en: "Downloading voice model..." },
  waiting: {
    zh: "网络中断，恢复后会继续下载",
    en: "No connection. The download will continue when it is back.",
  },
  verifying: { zh: "下载完成，正在校验与解压...", en: "Downloaded. Checking and unpacking..." },
  cancelled: { zh: "已取消下载", en: "Download cancelled" },
  failed: { zh: "下载失败", en: "Download failed" },
} satisfies Texts;

export const failureTexts = {
  manifestLoad: {
    zh: "语音模型清单加载失败，请检查网络后重试",
    en: "Failed to load the voice model list. Check your connection and retry",
  },
  noModel: { zh: "暂无可用语音模型", en: "No voice model available" },
  engineInit: { zh: "语音引擎初始化失败", en: "Failed to initialize the speech engine" },
  modelCorrupted: {
    zh: "模型包损坏，请重新下载",
    en: "The model package is corrupted, please download it again",
  },
  download: {
    zh: "模型下载失败，请检查网络后重试。已下载的部分会保留。",
    en: "Model download failed. Check your connection and retry. What's already downloaded is kept.",
  },
  storageFull: {
    zh: "存储空间不足。请清理一些空间后重试。",
    en: "There isn't enough storage for this model. Free up some space and try again.",
  },
} satisfies Texts;

/** Why dictation has stopped, and what the learner can do. */
export const errorTexts = {
  missing: {
    zh: "没有找到麦克风。你可以点击文本框直接输入。",
    en: "No microphone was found. You can tap the text box and type.",
  },
  refused: {
    zh: "麦克风权限未授予。再点击一次麦克风按钮，并选择允许。",
    en: "The microphone isn't allowed yet. Tap the microphone button again and choose Allow.",
  },
  blocked: {
    zh: "麦克风权限被拒绝，请在浏览器的网站设置中开启",
    en: "The microphone is blocked. Allow it in the browser's settings for this site.",
  },
  busy: {
    zh: "麦克风正被其他应用使用。请关闭那个应用后重试。",
    en: "Another app is using the microphone. Close it and try again.",
  },
  network: {
    zh: "手机自带的语音识别需要网络。请检查网络后继续，或点击文本框输入。",
    en: "The phone's speech recognition needs a connection. Check your network and continue, or tap the text box and type.",
  },
  language: {
    zh: "手机自带的语音识别不支持这种语言。请点击上方的名称换一个。",
    en: "The phone's speech recognition does not support this language. Tap the name above to choose another one.",
  },
  service: {
    zh: "手机没有开启语音识别。请换用其他浏览器，或点击文本框，用键盘上的麦克风输入。",
    en: "Speech recognition is turned off here. Try another browser, or tap the text box and use the microphone on your keyboard.",
  },
  silence: {
    zh: "没有听到声音，已暂停。点击麦克风继续。",
    en: "No sound was heard, so dictation paused. Tap the microphone to continue.",
  },
  failed: {
    zh: "识别失败。请再试一次，或点击上方的名称换一个。",
    en: "Recognition failed. Try again, or tap the name above to choose another one.",
  },
} satisfies Texts;

export const phoneModelNames = {
  zh: { zh: "中文 · 手机自带识别", en: "Chinese · phone" },
  en: { zh: "英语 · 手机自带识别", en: "English · phone" },
} satisfies Texts;

export const texts = {
  voiceInput: { zh: "语音输入", en: "Voice Input" },

  // The sheet
  title: { zh: "语音速记", en: "Voice dictation" },
  voiceModel: { zh: "语音模型", en: "Voice Model" },
  changeModel: (name: string) => ({ zh: `${name}，点击更换`, en: `${name}. Tap to change` }),
  preparingService: { zh: "正在准备语音服务...", en: "Preparing voice service..." },
  initializing: {
    zh: "正在初始化端侧语音引擎...",
    en: "Initializing the on-device speech engine...",
  },
  listening: { zh: "正在聆听", en: "Listening" },
  oneMoment: { zh: "请稍候...", en: "One moment..." },
  paused: { zh: "已暂停", en: "Paused" },
  speakClearly: {
    zh: "请清晰说出您想记录的内容...",
    en: "Speak clearly what you want to record...",
  },
  tapToBegin: { zh: "点击麦克风开始录音", en: "Tap the mic to start recording" },
  nothingSaid: { zh: "未检测到语音内容，可重新录音", en: "No speech detected, you can record again" },
  yourText: { zh: "听写内容", en: "Your text" },
  startOver: { zh: "重新开始", en: "Start over" },
  pause: { zh: "暂停", en: "Pause" },
  speak: { zh: "开始", en: "Start" },
  resume: { zh: "继续", en: "Continue" },
  done: { zh: "完成并填入", en: "Done, fill in" },
  nothingHeard: {
    zh: "未识别到有效内容，可点击麦克风重新录音",
    en: "Nothing recognized, tap the mic to record again",
  },
  discard: { zh: "放弃这段内容？", en: "Discard what you dictated?" },
  discardConfirm: { zh: "放弃", en: "Discard" },
  retry: { zh: "点击重试", en: "Tap to retry" },
  keyboard: {
    zh: "这里没有可用的语音识别。点击文本框，再点击手机键盘上的麦克风，就能说话输入。",
    en: "Speech recognition isn't available here. Tap the text box, then tap the microphone on your keyboard and speak.",
  },
  typeHere: { zh: "点击这里输入...", en: "Tap here to type..." },

  // Before the phone's own recognizer is first used
  mayLeave: { zh: "语音可能会上传", en: "Your speech may be sent online" },
  mayLeaveBody: {
    zh: "手机自带的语音识别由手机或浏览器的厂商提供。为了识别，它可能会把你说的话发送给该厂商。我们的服务器不会收到。",
    en: "Your phone's speech recognition is provided by the maker of your phone or browser, and what you say may be sent to them. Our server never receives it.",
  },
  offlineInstead: {
    zh: "想完全离线？点击上方的名称，下载一个语音模型。",
    en: "To keep it on the phone, tap the name above and download a voice model.",
  },
  agree: { zh: "知道了，开始听写", en: "OK, start dictation" },

  // The download
  offline: {
    zh: "下载完成后支持 100% 离线识别，语音隐私不上传云端",
    en: "Fully offline recognition once downloaded; audio never leaves your device",
  },
  about: (megabytes: string) => ({ zh: `约 ${megabytes} MB`, en: `≈ ${megabytes} MB` }),
  downloadAndStart: { zh: "下载模型并开始使用", en: "Download model and start" },
  cancelDownload: { zh: "取消下载", en: "Cancel download" },
  preparing: { zh: "准备中...", en: "Preparing..." },
  unknownSize: (received: string) => ({
    zh: `${received} MB / 未知大小`,
    en: `${received} MB / unknown size`,
  }),

  // Voice models
  models: { zh: "语音识别模型", en: "Voice recognition models" },
  ofPhoneAbout: { zh: "无需下载，语音可能会上传", en: "No download. May send speech online." },
  multilingual: { zh: "多语言", en: "Multilingual" },
  liveTyping: { zh: "边说边转", en: "Live typing" },
  afterRecording: { zh: "录完识别", en: "After recording" },
  accuracy: (level: number) => ({ zh: `准度${level}/5`, en: `Accuracy ${level}/5` }),
  recommended: { zh: "推荐", en: "Recommended" },
  download: { zh: "下载", en: "Download" },
  deleteModel: { zh: "删除本地模型", en: "Delete local model" },
  all: { zh: "全部", en: "All" },
  none: { zh: "暂无可用语音模型", en: "No voice model available" },
  noMatch: { zh: "未找到匹配当前语种的模型", en: "No model matches the selected language" },
  clearFilter: { zh: "查看全部模型", en: "View all models" },

  // Its settings
  settings: { zh: "语音识别", en: "Speech Recognition" },
  settingsDetail: { zh: "语音转文字", en: "Speech to Text" },
  checkUpdates: { zh: "检查更新", en: "Check for updates" },
  checking: { zh: "正在检查模型更新...", en: "Checking for model updates..." },
  privacy: {
    zh: "下载的模型只在手机上识别，无需联网，也不上传音频。",
    en: "Downloaded models run only on this phone. They work offline and no audio is uploaded.",
  },
  library: (count: number) => ({ zh: `语音模型库 (${count})`, en: `Model library (${count})` }),
  installed: (count: number) => ({ zh: `已下载: ${count}`, en: `Installed: ${count}` }),
  languages: { zh: "支持语种", en: "Languages" },
  reset: (count: number) => ({ zh: `重置 (${count})`, en: `Reset (${count})` }),
  enabled: (name: string) => ({ zh: `已启用「${name}」`, en: `"${name}" is now active` }),
  enableFailed: { zh: "未能启用这个模型，请重试", en: "This model could not be enabled. Please try again." },
  deleteQuestion: { zh: "删除模型", en: "Delete model" },
  deleteBody: ({ name, size }: { name: string; size: string }) => ({
    zh: `确定要删除「${name}」吗？将释放约 ${size} MB 本地存储空间，删除后需重新下载方可使用。`,
    en: `Delete "${name}"? It frees about ${size} MB of local storage, and you will need to download it again to use it.`,
  }),
  deleted: { zh: "已删除本地模型及缓存", en: "Local model and cache deleted" },
  deleteFailed: { zh: "未能删除这个模型，请重试", en: "This model could not be deleted. Please try again." },
} satisfies Texts;
