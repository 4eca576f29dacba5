import type { Texts } from "../../core/text/Text";

export const texts = {
  title: { zh: "文本朗读", en: "Text to Speech" },
  refresh: { zh: "刷新配置", en: "Refresh config" },

  speechMode: { zh: "发音方式", en: "Speech mode" },
  auto: { zh: "智能优先", en: "Smart" },
  online: { zh: "仅在线", en: "Online only" },
  system: { zh: "仅离线", en: "Offline only" },
  autoExplained: { zh: "在线优先，失败自动降级为离线", en: "Online first, falls back to offline on failure" },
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

  systemVoice: { zh: "系统离线", en: "System offline" },
  onlineVoices: { zh: "在线高品质", en: "Online premium" },
  systemMissing: { zh: "未检测到系统语音引擎", en: "No system speech engine detected" },
  systemMissingDetail: {
    zh: "离线朗读不可用 · 在线发音不受影响",
    en: "Offline speech unavailable · Online speech unaffected",
  },
  systemReady: { zh: "离线引擎已就绪", en: "Offline engine ready" },
  systemReadyDetail: (count: number) => ({
    zh: `系统默认引擎 · ${count} 种语言`,
    en: `System default engine · ${count} languages`,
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
  noVoices: { zh: "暂无可用在线发音人", en: "No online voices available" },
  recommended: { zh: "推荐", en: "Recommended" },
  switchedTo: (name: string) => ({ zh: `已切换到${name}`, en: `Switched to ${name}` }),
  preview: { zh: "试听发音", en: "Preview voice" },
  stopPreview: { zh: "停止试听", en: "Stop preview" },
  auditionFailed: { zh: "试听失败，请稍后重试", en: "This voice cannot be heard now. Try again later." },

  speechOfField: { zh: "Anki TTS 语音配置", en: "Text to speech" },
  spokenText: { zh: "朗读文本内容", en: "Text to read aloud" },
  spokenTextHint: { zh: "请输入需要转为语音的文本内容...", en: "Type what is to be heard..." },
  speechRate: { zh: "播放语速", en: "Speed" },
  confirm: { zh: "确认", en: "Confirm" },
  playFailed: { zh: "播放出错", en: "This could not be played" },
} satisfies Texts;
