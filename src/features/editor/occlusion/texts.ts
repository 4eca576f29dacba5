import type { Texts } from "../../../core/text/Text";

export const texts = {
  // In the card editor
  uploadPicture: { zh: "上传需要标注的图片", en: "Upload Image for Occlusion" },
  uploadHint: {
    zh: "支持在图片上添加矩形、椭圆、标注点和笔刷遮罩，自动生成填空卡片",
    en: "Support adding shapes, pins, and brush masks on images to generate cloze cards",
  },
  gallery: { zh: "相册选择", en: "Gallery" },
  takePhoto: { zh: "拍照上传", en: "Take Photo" },
  masksCreated: (count: number) => ({
    zh: `已创建 ${count} 个遮罩考点`,
    en: count === 1 ? "Created 1 occlusion point" : `Created ${count} occlusion points`,
  }),
  changePicture: { zh: "更换图片", en: "Change Image" },
  masksGoToo: (count: number) => ({
    zh: `图片上的 ${count} 个遮罩会一起清除；保存后，它们的卡片和学习进度也会删除。`,
    en:
      count === 1
        ? "Its mask will be removed too. When you save, the mask's card and your progress on it will be deleted."
        : `Its ${count} masks will be removed too. When you save, their cards and your progress on them will be deleted.`,
  }),
  tapToEdit: { zh: "点击进入全屏标注", en: "Tap to enter fullscreen annotation" },
  cardMode: { zh: "出卡模式", en: "Card Mode" },
  hideOne: { zh: "遮一答一", en: "Hide One, Guess One" },
  hideAll: { zh: "遮全答一", en: "Hide All, Guess One" },
  hideOneHelp: {
    zh: "每个遮罩一张卡片，只盖住要考的地方。",
    en: "One card per mask. Only the part being asked is covered.",
  },
  hideAllHelp: {
    zh: "每个遮罩一张卡片，其他遮罩也一直盖着。",
    en: "One card per mask. The other masks stay covered too.",
  },
  cardsExpected: (count: number) => ({
    zh: `预计生成 ${count} 张卡片`,
    en: count === 1 ? "Est. 1 card generated" : `Est. ${count} cards generated`,
  }),

  // In a stored note
  maskCount: (count: number) => ({
    zh: `${count} 个遮挡`,
    en: count === 1 ? "1 mask" : `${count} masks`,
  }),
  noPicture: { zh: "暂无遮挡图片", en: "The image is missing" },

  // The full-screen editor
  editMasks: (count: number) => ({ zh: `编辑遮罩考点 (${count})`, en: `Edit Masks (${count})` }),
  undo: { zh: "撤销", en: "Undo" },
  done: { zh: "完成", en: "Done" },
  pictureMissing: {
    zh: "找不到这张图片。请返回并更换图片。",
    en: "This image is missing. Go back and choose another one.",
  },
  throwMasksAway: { zh: "放弃刚才的修改吗？", en: "Discard your changes?" },
  leftWithoutDone: { zh: "你离开时没有点击「完成」。", en: 'You left without tapping "Done".' },
  discard: { zh: "放弃", en: "Discard" },

  // Tools
  tools: { zh: "工具", en: "Tools" },
  select: { zh: "选择", en: "Select" },
  rect: { zh: "矩形", en: "Rectangle" },
  ellipse: { zh: "椭圆", en: "Ellipse" },
  pin: { zh: "标记", en: "Pin" },
  brush: { zh: "画笔", en: "Brush" },
  text: { zh: "文字", en: "Text" },
  colour: { zh: "颜色", en: "Color" },
  colourChoice: { zh: "颜色选择", en: "Color Choice" },
  selectedMask: (ordinal: number) => ({
    zh: `已选遮罩 ${ordinal} (上下滑动切换)`,
    en: `Selected occlusion ${ordinal} (Swipe up/down to switch)`,
  }),
  selectTool: { zh: "选择工具", en: "Select tool" },
  selectToolWithMasks: {
    zh: "选择工具 (上下滑动切换遮罩)",
    en: "Select tool (Swipe up/down to switch occlusions)",
  },

  // Hints for the current tool
  drawHint: {
    zh: "在想考的地方拖动手指，或点击两个对角；双指可放大图片",
    en: "Drag over what you want to hide, or tap two corners. Pinch to zoom.",
  },
  tapHint: {
    zh: "点击想考的地方；双指可放大图片",
    en: "Tap what you want to hide. Pinch to zoom.",
  },
  selectHint: { zh: "点击遮罩即可修改；双指可放大图片", en: "Tap a mask to change it. Pinch to zoom." },

  // For screen readers
  masks: { zh: "遮罩", en: "Masks" },
  mask: (ordinal: number, text = "") => ({ zh: `遮罩 ${ordinal} ${text}`, en: `Mask ${ordinal} ${text}` }),

  // The selected mask
  changeColour: { zh: "修改遮罩颜色", en: "Change Occlusion Color" },
  opacity: { zh: "不透明度", en: "Opacity" },
  editText: { zh: "修改文字", en: "Edit Text" },
  deleteMask: { zh: "删除遮罩考点", en: "Delete Occlusion" },
  reallyDelete: (ordinal: number) => ({
    zh: `确定删除遮罩考点 #${ordinal} 吗？此操作可撤销。`,
    en: `Are you sure you want to delete occlusion spot #${ordinal}? This action can be undone.`,
  }),
  selectColour: { zh: "选择遮挡颜色", en: "Select Occlusion Color" },
  enterText: { zh: "输入遮挡文本", en: "Enter Occlusion Text" },
  textHint: { zh: "请输入文本内容...", en: "Enter text content..." },
} satisfies Texts;
