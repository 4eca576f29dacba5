import type { Text, Texts } from "../../core/text/Text";

export const texts = {
  title: { zh: "文本朗读", en: "Text to Speech" },
  refresh: { zh: "刷新配置", en: "Refresh config" },

  speechMode: { zh: "发音方式", en: "Speech mode" },
  auto: { zh: "智能优先", en: "Smart" },
  online: { zh: "仅在线", en: "Online only" },
  system: { zh: "仅离线", en: "Offline only" },
  autoExplained: { zh: "在线优先，失败自动降级为离线", en: "Online first, falls back to offline on failure" },
  phoneFirstExplained: {
    zh: "手机语音优先，手机读不了的由在线语音朗读",
    en: "The phone's voice first, an online voice for the rest",
  },
  onlineExplained: {
    zh: "始终在线合成 · 音质最佳，需联网",
    en: "Always online · Best quality, requires network",
  },
  systemExplained: { zh: "始终离线朗读 · 零流量零延迟", en: "Always offline · No data, no latency" },
  onlineUnavailable: { zh: "在线发音暂不可用", en: "Online speech is unavailable" },
  checkConnection: {
    zh: "在线发音暂不可用，请检查网络后重试",
    en: "Online speech is unavailable, check your connection and retry",
  },
  systemUnavailable: {
    zh: "未检测到系统语音引擎，离线朗读暂不可用",
    en: "No system speech engine detected, offline speech is unavailable",
  },
  howToEnable: { zh: "如何开启", en: "How to enable" },

  notReady: { zh: "未就绪", en: "Not ready" },
  count: (count: number) => ({ zh: `${count} 个`, en: `${count}` }),
  systemVoice: { zh: "系统离线", en: "System offline" },
  onlineVoices: { zh: "在线高品质", en: "Online premium" },
  systemMissing: { zh: "未检测到系统语音引擎", en: "No system speech engine detected" },
  systemMissingDetail: {
    zh: "离线朗读不可用 · 在线发音不受影响",
    en: "Offline speech unavailable · Online speech unaffected",
  },
  systemReady: { zh: "离线引擎已就绪", en: "Offline engine ready" },
  engineWithLanguages: (engine: Text, count: number) => ({
    zh: `${engine.zh} · ${count} 种语言`,
    en: `${engine.en} · ${count === 1 ? "1 language" : `${count} languages`}`,
  }),
  chinese: { zh: "中文", en: "Chinese" },
  english: { zh: "English", en: "English" },
  sample: {
    zh: "你好，我是青禾卡的语音助手，正在为你演示本地朗读效果。",
    en: "Hi, I am the voice assistant of Quorvale. This is a preview of the local speech engine.",
  },

  guideTitle: { zh: "如何开启离线朗读", en: "How to enable offline speech" },
  guide: {
    zh: "离线朗读依赖系统文字转语音（TTS）引擎，未开启不影响在线发音。",
    en: "Offline speech relies on the system Text-to-Speech (TTS) engine. Online speech stays available if it is off.",
  },
  androidPath: {
    zh: "设置 › 系统 › 语言和输入法 › 文字转语音",
    en: "Settings › System › Languages and input › Text-to-speech",
  },
  iosPath: {
    zh: "设置 › 辅助功能 › 朗读内容 › 声音",
    en: "Settings › Accessibility › Spoken Content › Voices",
  },
  gotIt: { zh: "知道了", en: "Got it" },

  allLanguages: { zh: "全部语种", en: "All languages" },
  voicePacks: (count: number) => ({
    zh: `${count} 个语音包`,
    en: count === 1 ? "1 voice pack" : `${count} voice packs`,
  }),
  localCache: (size: string) => ({ zh: `本地缓存: ${size}`, en: `Local cache: ${size}` }),
  clear: { zh: "清理", en: "Clear" },
  cacheCleared: { zh: "缓存已清理", en: "Cache cleared" },
  noMatch: { zh: "无匹配结果", en: "No matching results" },
  resetFilters: { zh: "重置筛选", en: "Reset filters" },
  noVoices: { zh: "暂无可用在线发音人", en: "No online voices available" },
  recommended: { zh: "推荐", en: "Recommended" },
  switchedTo: (name: string) => ({ zh: `已切换到${name}`, en: `Switched to ${name}` }),
  preview: { zh: "试听发音", en: "Preview voice" },
  stopPreview: { zh: "停止试听", en: "Stop preview" },
  playing: { zh: "试听中…", en: "Playing…" },
  auditionFailed: {
    zh: "试听失败，请稍后重试",
    en: "This voice can't be played right now. Please try again later.",
  },

  // The same settings in a sheet, above any page
  voiceSettings: { zh: "发音人设置", en: "Voices" },
  autoBadge: { zh: "双轨智能", en: "Smart" },
  onlineBadge: { zh: "在线", en: "Online" },
  systemBadge: { zh: "本地离线", en: "On Device" },
  autoLine: {
    zh: "双轨调度：在线优先，离线秒级降级",
    en: "Online first; the phone's own voice steps in offline",
  },
  onlineLine: { zh: "优先使用在线高品质语音", en: "Always use the high-quality online voice" },
  systemLine: { zh: "使用设备离线引擎", en: "Always use the phone's own voice" },
  refreshEngine: { zh: "刷新引擎", en: "Look for voices again" },
  refreshing: { zh: "正在刷新语音引擎状态", en: "Looking for voices again" },
  localSystem: { zh: "本地系统", en: "This Phone" },
  deviceReady: { zh: "设备底层系统引擎已就绪", en: "This phone can read aloud" },
  deviceReadyLine: { zh: "无需网络流量 · 零延迟响应", en: "No data used · No waiting" },
  deviceReadyDetail: {
    zh: "使用系统内置的语音合成能力，无需消耗流量，支持离线发音。发音自然度与多语种支持取决于设备厂商系统配置。",
    en: "Your phone reads aloud by itself, even offline. How natural it sounds and which languages it speaks depend on the phone.",
  },
  deviceMissing: { zh: "当前设备缺少系统 TTS 发音引擎", en: "This phone has no built-in voice" },
  deviceMissingLine: { zh: "离线发音暂不可用", en: "Offline reading is unavailable" },
  deviceMissingDetail: {
    zh: "检测到您的设备环境未安装或未开启系统 TTS（如部分原生模拟器或精简ROM）。推荐切换至【在线高品质】或在系统设置中安装系统语音服务。",
    en: "Text-to-speech is not installed or is turned off here. Use the online voices, or install a speech service in the phone's settings.",
  },
  engineFound: { zh: "已检测引擎", en: "Engine" },
  languageCount: { zh: "可用语言数", en: "Languages" },
  systemLanguages: (count: number) => ({ zh: `${count} 种系统语言`, en: `${count}` }),
  tryChinese: { zh: "中文试听", en: "Try Chinese" },
  tryEnglish: { zh: "英语试听", en: "Try English" },
  usesDevice: { zh: "当前正在使用本地系统发音", en: "The phone's own voice is in use" },
  useDeviceOnly: { zh: "设为仅使用本地系统发音", en: "Use only the phone's own voice" },
  deviceUnavailable: { zh: "系统引擎不可用", en: "No voice on this phone" },
  switchedToDevice: { zh: "已切换为本地系统朗读模式", en: "The phone's own voice will read from now on" },
  restoreAuto: {
    zh: "恢复双轨智能模式",
    en: "Back to smart mode",
  },
  autoRestored: { zh: "已恢复为双轨智能推荐模式", en: "Smart mode is back" },
  voiceChosen: (name: string) => ({ zh: `已选择发音人：${name}`, en: `Voice: ${name}` }),
  noVoiceForLanguage: { zh: "未找到符合当前语言的发音人", en: "No voice for this language" },
  localCacheCleared: { zh: "已清空本地语音缓存", en: "Local cache cleared" },

  // A phone without a voice
  speechNotice: { zh: "语音朗读提示", en: "Reading Aloud" },
  engineMissing: {
    zh: "当前设备缺少系统发音引擎，已启用在线高品质语音合成",
    en: "This phone has no built-in voice, so the high-quality online voice is used.",
  },
  switchedToOnline: { zh: "已自动切换至在线高品质发音", en: "The online voice is on" },
  voicesToChoose: (names: readonly string[]) => ({
    zh: `可自定义发音人${names.length > 0 ? `（${names.join("/")}等）` : ""}，并支持离线缓存。在断网时请确保设备已安装系统 TTS 引擎。`,
    en: `You can choose who reads${names.length > 0 ? ` (${names.join(", ")} and others)` : ""}. What you've already played works offline too. To hear new text offline, install a speech service on your phone.`,
  }),
  understood: { zh: "我知道了", en: "Got it" },
  chooseVoice: { zh: "选择发音人", en: "Choose a Voice" },

  speechOfField: { zh: "Anki TTS 语音配置", en: "Text to Speech" },
  voicesAndEngine: { zh: "离线语音引擎与模型", en: "Voices and Engine" },
  spokenText: { zh: "朗读文本内容", en: "Text to Read Aloud" },
  clearText: { zh: "清空", en: "Clear" },
  spokenTextHint: { zh: "请输入需要转为语音的文本内容...", en: "Type the text to read aloud..." },
  speechRate: { zh: "播放语速", en: "Speed" },
  nothingToRead: { zh: "请输入要朗读的文本", en: "Enter some text to read aloud" },
  playFailed: { zh: "播放出错", en: "Playback failed" },
} satisfies Texts;
