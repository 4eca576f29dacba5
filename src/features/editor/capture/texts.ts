import type { Texts } from "../../../core/text/Text";

export const texts = {
  // What can be wrong with a file
  tooLarge: {
    zh: "这个文件太大了。请选择 64 MB 以内的图片。",
    en: "This file is too large. Choose a picture of up to 64 MB.",
  },
  notAPicture: {
    zh: "无法打开这张图片。请选择 JPG 或 PNG 格式的图片。",
    en: "This file is no picture that can be opened. Choose a JPG or PNG.",
  },
  storageFull: {
    zh: "存储空间已满，未能保存文件。请清理一些空间后重试。",
    en: "There is no room left for this file. Free some space and try again.",
  },
  notTaken: {
    zh: "未能保存这个文件，请重试。",
    en: "This file could not be kept. Please try again.",
  },

  // Camera
  torch: { zh: "手电筒", en: "Torch" },
  album: { zh: "从相册选择", en: "Choose from the album" },
  shutter: { zh: "拍照", en: "Take the photo" },
  switchCamera: { zh: "切换摄像头", en: "Switch the camera" },
  retake: { zh: "重拍", en: "Retake" },
  extractText: { zh: "提取文字", en: "Extract text" },
  usePhoto: { zh: "使用照片", en: "Use photo" },
  phoneCamera: { zh: "用系统相机拍照", en: "Use the phone's camera" },
  cameraMissing: {
    zh: "没有找到摄像头。你可以从相册选择图片。",
    en: "No camera was found. You can choose a picture from the album.",
  },
  cameraRefused: {
    zh: "还没有相机权限。请允许使用相机，或从相册选择图片。",
    en: "The camera was not allowed. Allow it, or choose a picture from the album.",
  },
  cameraBlocked: {
    zh: "相机权限已被关闭。请在浏览器的网站设置中允许相机，或从相册选择图片。",
    en: "The camera is blocked. Allow it in the browser's settings for this site, or choose from the album.",
  },
  cameraBusy: {
    zh: "相机正被其他应用使用。请关闭那个应用后重试。",
    en: "Another app is using the camera. Close it and try again.",
  },
} satisfies Texts;
