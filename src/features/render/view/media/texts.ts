import type { Texts } from "../../../../core/text/Text";

export const texts = {
  playSound: (name: string) => ({ zh: `播放 ${name}`, en: `Play ${name}` }),
  speak: (text: string) => ({ zh: `朗读：${text}`, en: `Read aloud: ${text}` }),
  pauseSound: { zh: "暂停播放", en: "Pause" },
  stopSound: { zh: "停止播放", en: "Stop" },
  /** Without the file name, because a deck could use it to show any message. */
  soundFailed: { zh: "无法播放这段音频", en: "This audio cannot be played" },
  pictureMissing: (name: string) => ({ zh: `图片未找到: ${name}`, en: `Image not found: ${name}` }),
  videoMissing: (name: string) => ({ zh: `视频未找到: ${name}`, en: `Video not found: ${name}` }),
  pictureFailed: { zh: "图片加载失败", en: "Failed to load image" },
  pictureFromWeb: { zh: "网络图片，点击加载", en: "Image from the web. Tap to load" },
  enlargePicture: { zh: "放大图片", en: "Enlarge the image" },
  removePicture: { zh: "移除图片", en: "Remove the image" },
  toggleMask: (number: number) => ({ zh: `遮罩 ${number}`, en: `Mask ${number}` }),
  toggleMasks: { zh: "切换遮罩", en: "Toggle Masks" },
} satisfies Texts;
