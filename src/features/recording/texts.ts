import type { Texts } from "../../core/text/Text";

export const texts = {
  // Recording
  ready: { zh: "准备录音", en: "Ready to record" },
  recording: { zh: "正在录音...", en: "Recording..." },
  paused: { zh: "已暂停", en: "Paused" },
  record: { zh: "录音", en: "Record" },
  pause: { zh: "暂停", en: "Pause" },
  pickFile: { zh: "选择音频文件", en: "Choose an Audio File" },
  finish: { zh: "完成录音", en: "Finish" },
  completed: { zh: "录音完成", en: "Recorded" },
  length: (time: string) => ({ zh: `时长 ${time}`, en: `Length ${time}` }),
  play: { zh: "播放", en: "Play" },
  recordAgain: { zh: "重录", en: "Re-record" },
  edit: { zh: "编辑", en: "Trim" },
  save: { zh: "确认保存", en: "Save" },

  microphoneMissing: {
    zh: "没有找到麦克风。你可以选择一个音频文件。",
    en: "No microphone was found. You can choose an audio file.",
  },
  microphoneRefused: {
    zh: "麦克风权限未授予。点击录音按钮再试，或选择一个音频文件。",
    en: "The microphone isn't allowed yet. Tap the record button to try again, or choose an audio file.",
  },
  microphoneBlocked: {
    zh: "麦克风权限未授予。请在浏览器的网站设置中允许麦克风，或选择一个音频文件。",
    en: "The microphone is blocked. Allow it in the browser's settings for this site, or choose an audio file.",
  },
  microphoneBusy: {
    zh: "麦克风正被其他应用使用。请关闭那个应用后重试。",
    en: "Another app is using the microphone. Close it and try again.",
  },
  startFailed: (reason: string) => ({
    zh: `无法启动录音: ${reason}`,
    en: `The recording could not start: ${reason}`,
  }),
  nothingRecorded: { zh: "没有录到声音，请重试。", en: "Nothing was recorded. Please try again." },
  playFailed: { zh: "无法播放这段录音。", en: "This recording cannot be played." },

  // Trimming
  trim: { zh: "截取音频", en: "Trim Audio" },
  confirmTrim: { zh: "确认截取", en: "Trim" },
  title: { zh: "录音音频", en: "Recording" },
  wholeLength: (time: string) => ({ zh: `时长: ${time}`, en: `Length: ${time}` }),
  start: { zh: "起始时间", en: "Start" },
  selected: { zh: "选取时长", en: "Selected" },
  end: { zh: "结束时间", en: "End" },
  preview: { zh: "试听选区", en: "Listen to the selection" },
  pausePreview: { zh: "暂停试听", en: "Pause" },
  nudgeStart: { zh: "起点微调", en: "Fine-tune the start" },
  nudgeEnd: { zh: "终点微调", en: "Fine-tune the end" },
  zoom: (percent: number) => ({ zh: `缩放: ${percent}%`, en: `Zoom: ${percent}%` }),
  zoomIn: { zh: "放大", en: "Zoom in" },
  zoomOut: { zh: "缩小", en: "Zoom out" },
  trimFailed: {
    zh: "未能截取这段音频，请重试。",
    en: "This audio could not be trimmed. Please try again.",
  },
  soundUnreadable: {
    zh: "无法读取这个音频文件。请选择另一个文件。",
    en: "This audio file cannot be read. Choose another one.",
  },

  // Files
  search: { zh: "搜索音频文件...", en: "Search audio files..." },
  fromPhone: { zh: "从手机中选择", en: "Choose from This Phone" },
  noFiles: { zh: "暂未找到音频文件", en: "No audio files found" },
  chosen: (size: string) => ({ zh: `已选择 • ${size}`, en: `Selected • ${size}` }),
  takeFile: { zh: "选择此文件", en: "Use This File" },
} satisfies Texts;
