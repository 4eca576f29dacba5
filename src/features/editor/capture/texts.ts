import type { Texts } from "../../../core/text/Text";

export const texts = {
  // Errors of files
  tooLarge: {
    zh: "这个文件太大了。请选择 64 MB 以内的文件。",
    en: "This file is too large. Choose one of up to 64 MB.",
  },
  notAPicture: {
    zh: "无法打开这张图片。请选择 JPG 或 PNG 格式的图片。",
    en: "This image cannot be opened. Choose a JPG or PNG.",
  },
  notASound: {
    zh: "无法播放这个文件。请选择 MP3、M4A 或 WAV 格式的音频。",
    en: "This file cannot be played. Choose an MP3, M4A or WAV.",
  },
  storageFull: {
    zh: "存储空间已满，未能保存文件。请清理一些空间后重试。",
    en: "Storage is full, so this file was not saved. Free up some space and try again.",
  },
  browserTooOld: {
    zh: "此浏览器无法保存你自己的图片和音频。Safari 26 及以上版本、Chrome、Edge 和 Firefox 可以。",
    en: "This browser cannot save your own images and audio. Safari 26 or newer, Chrome, Edge and Firefox can.",
  },
  notTaken: {
    zh: "未能保存这个文件，请重试。",
    en: "This file could not be saved. Please try again.",
  },

  // Camera
  torch: { zh: "手电筒", en: "Flashlight" },
  album: { zh: "从相册选择", en: "Choose from the album" },
  shutter: { zh: "拍照", en: "Take the photo" },
  switchCamera: { zh: "切换摄像头", en: "Switch the camera" },
  retake: { zh: "重拍", en: "Retake" },
  extractText: { zh: "提取文字", en: "Extract Text" },
  usePhoto: { zh: "使用照片", en: "Use Photo" },
  phoneCamera: { zh: "用系统相机拍照", en: "Use the phone's camera" },
  cameraMissing: {
    zh: "没有找到摄像头。你可以从相册选择图片。",
    en: "No camera was found. You can choose an image from the album.",
  },
  cameraRefused: {
    zh: "还没有相机权限。请允许使用相机，或从相册选择图片。",
    en: "The camera isn't allowed yet. Allow it, or choose an image from the album.",
  },
  cameraBlocked: {
    zh: "相机权限已被关闭。请在浏览器的网站设置中允许相机，或从相册选择图片。",
    en: "The camera is blocked. Allow it in the browser's settings for this site, or choose from the album.",
  },
  cameraBusy: {
    zh: "相机正被其他应用使用。请关闭那个应用后重试。",
    en: "Another app is using the camera. Close it and try again.",
  },

  // Picture fields
  addMore: { zh: "继续添加", en: "Add More" },
  singleImage: { zh: "单图", en: "Single Image" },
  multiImage: (count: number) => ({ zh: `多图 (${count})`, en: `Multi Image (${count})` }),
  tapForPicture: { zh: "点击拍摄或上传图片", en: "Tap to take photo or upload image" },
  pictureFormats: {
    zh: "支持 JPG、PNG 格式图片，自动压缩保存",
    en: "Supports JPG and PNG formats, automatically compressed and saved",
  },
  changeImage: { zh: "更换图片", en: "Change Image" },
  add: { zh: "添加", en: "Add" },
  replaceImage: { zh: "替换图片", en: "Replace Image" },
  replaceImageBody: {
    zh: "当前字段配置仅允许 1 张图片，添加新图片将覆盖当前已有图片，是否继续？",
    en: "This field only allows 1 image. Adding a new image will replace the current one. Continue?",
  },
  alsoInField: (text: string) => ({ zh: `此字段中还有：${text}`, en: `Also in this field: ${text}` }),

  // Sound fields
  singleAudio: { zh: "单音频", en: "Single Audio" },
  multiAudio: (count: number) => ({ zh: `多音频 (${count})`, en: `Multi Audio (${count})` }),
  recordNewAudio: { zh: "录制新音频", en: "Record New Audio" },
  noAudio: { zh: "暂未录入音频", en: "No audio recorded yet" },
  record: { zh: "录音", en: "Record" },
  recordAgain: { zh: "重新录音", en: "Re-record" },
  remove: { zh: "移除", en: "Remove" },
  replaceAudio: { zh: "替换音频", en: "Replace Audio" },
  replaceAudioBody: {
    zh: "当前字段仅允许保留 1 段音频/TTS，录入新音频将覆盖现有内容，是否继续？",
    en: "This field only allows 1 audio/TTS. Recording new audio will replace existing content. Continue?",
  },
  addSpeech: { zh: "添加 TTS 语音", en: "Add TTS Voice" },
  speech: { zh: "TTS", en: "TTS" },
  editSpeech: { zh: "修改 TTS", en: "Edit TTS" },
  replaceSpeech: { zh: "替换语音", en: "Replace Voice" },
  replaceSpeechBody: {
    zh: "当前字段仅允许保留 1 段音频/TTS，生成新语音将覆盖现有内容，是否继续？",
    en: "This field only allows 1 audio/TTS. Generating new speech will replace existing content. Continue?",
  },
  configureSpeech: { zh: "配置 TTS", en: "Configure TTS" },
  continueRecording: { zh: "继续录音", en: "Continue Recording" },

  // Inserting into a text
  insertPicture: { zh: "图片", en: "Image" },
  insertSound: { zh: "录音", en: "Record" },
  insertSpeech: { zh: "朗读", en: "Speech" },
  onePictureOnly: {
    zh: "当前字段配置仅允许添加 1 张图片，请先删除已有图片",
    en: "This field only allows 1 image. Please delete existing image first",
  },
  oneSoundOnly: {
    zh: "当前字段配置仅允许添加 1 个音频/TTS，请先删除已有音频",
    en: "This field only allows 1 Audio/TTS. Please delete existing audio first",
  },

  // A recording
  dropRecording: { zh: "放弃这段录音？", en: "Discard this recording?" },
  drop: { zh: "放弃", en: "Discard" },

  // Text recognition
  textFromPhoto: { zh: "提取图片文字", en: "Text from Photo" },
  readerSize: (size: number) => ({
    zh: `首次使用需要下载约 ${size} MB 的识别文件。之后没有网络也能用，图片不会离开你的手机。`,
    en: `The first time, this downloads about ${size} MB. After that it works offline, and photos never leave your phone.`,
  }),
  fetchReader: { zh: "下载", en: "Download" },
  fetchingReader: (done: number, size: number) => ({
    zh: `正在下载 ${done} / ${size} MB`,
    en: `${done} of ${size} MB`,
  }),
  reading: { zh: "正在识别图片文字...", en: "Recognizing image text..." },
  fetchFailed: {
    zh: "下载中断。请检查网络后重试，已下载的部分会保留。",
    en: "The download was interrupted. Check your network and try again. What's already downloaded is kept.",
  },
  readerTooLarge: {
    zh: "存储空间不足，无法下载。请清理一些空间后重试。",
    en: "There isn't enough storage for this download. Free up some space and try again.",
  },
  readFailed: { zh: "文字识别失败，请重试", en: "Text recognition failed, please try again" },
  noText: { zh: "未识别到有效文字", en: "No valid text recognized" },
  textInserted: { zh: "文字识别完成已填入", en: "Text recognized and inserted" },
} satisfies Texts;
