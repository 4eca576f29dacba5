import type { Text, Texts } from "../../../core/text/Text";

const failed = (zh: string, en: string) => (reason: Text) => ({
  zh: `${zh}: ${reason.zh}`,
  en: `${en}: ${reason.en}`,
});

export const texts = {
  title: { zh: "意见与反馈", en: "Feedback & Support" },
  submitTab: { zh: "我要反馈", en: "Submit Feedback" },
  recordsTab: { zh: "我的记录", en: "My Tickets" },

  category: { zh: "问题分类", en: "Issue Category" },
  description: { zh: "问题描述", en: "Description" },
  descriptionHint: {
    zh: "请详细描述您遇到的问题或宝贵建议，这有助于我们更快定位和解决...",
    en: "Please describe the problem or suggestion in detail to help us resolve it faster...",
  },
  descriptionMissing: { zh: "请填写详细问题描述", en: "Please provide a detailed description" },
  screenshots: (count: number, max: number) => ({
    zh: `上传截图/凭证 (${count}/${max} 张)`,
    en: `Screenshots / Attachments (${count}/${max} images)`,
  }),
  addImage: { zh: "添加图片", en: "Add Image" },
  removeImage: { zh: "移除图片", en: "Remove the image" },
  tooManyImages: { zh: "最多只能上传4张图片", en: "You can upload at most 4 images" },
  imageNotUsable: {
    zh: "无法使用这张图片，请换一张 JPG 或 PNG 图片",
    en: "This image cannot be used. Please choose another JPG or PNG.",
  },
  contact: {
    zh: "联系方式（手机 / 邮箱 / 微信，选填）",
    en: "Contact Info (Phone / Email / WeChat, optional)",
  },
  contactHint: {
    zh: "留下联系方式以便我们向您反馈排查结果",
    en: "Leave your contact info so we can follow up with you",
  },
  attachDeviceInfo: {
    zh: "允许自动附带当前机型与系统版本信息（有助于定位性能与闪退）",
    en: "Include device model and OS version info (helps diagnose crashes & bugs)",
  },
  submit: { zh: "提交反馈", en: "Submit Feedback" },
  submitted: {
    zh: "感谢您的反馈，我们会尽快处理！",
    en: "Thank you for your feedback! We will process it shortly.",
  },
  notSubmitted: failed("提交失败", "Failed to submit"),

  all: { zh: "全部", en: "All" },
  tickets: { zh: "功能反馈", en: "Feature Feedback" },
  reports: { zh: "违规举报", en: "Violations Report" },
  filter: { zh: "按状态筛选", en: "Filter by status" },
  noTickets: { zh: "暂无反馈记录", en: "No feedback tickets yet" },
  messageCount: (count: number) => ({ zh: `共 ${count} 条沟通记录`, en: `${count} communication messages` }),

  detailTitle: { zh: "反馈详情与沟通", en: "Ticket Details & Chat" },
  ticketNumber: (code: string) => ({ zh: `单号: ${code}`, en: `Ticket No: ${code}` }),
  categoryIs: (category: Text) => ({ zh: `分类: ${category.zh}`, en: `Category: ${category.en}` }),
  environment: (device: string) => ({ zh: `排查环境: ${device}`, en: `Env: ${device}` }),
  noMessages: { zh: "暂无沟通记录", en: "No messages yet" },
  me: { zh: "我", en: "Me" },
  support: { zh: "客服支持", en: "Support" },
  image: { zh: "图片", en: "Image" },
  isResolved: { zh: "客服答复是否解决了您的问题？", en: "Did our response resolve your problem?" },
  unresolved: { zh: "未解决", en: "Unresolved" },
  resolved: { zh: "已解决，满意", en: "Resolved, Satisfied" },
  thanksForRating: { zh: "感谢您的评价反馈", en: "Thank you for rating our service" },
  ratedUnresolved: { zh: "已评价：未解决", en: "Rated: Unresolved" },
  ratedResolved: { zh: "已评价：已解决 / 满意", en: "Rated: Resolved / Satisfied" },
  rated: { zh: "感谢您的评价！", en: "Thank you for your rating!" },
  notRated: {
    zh: "评价失败，请稍后重试",
    en: "Failed to submit rating. Please try again later.",
  },
  rateFailed: failed("评价失败", "Failed to rate"),
  closed: { zh: "该工单已完结，无法继续回复", en: "This ticket is closed and cannot be replied to" },
  replyHint: { zh: "补充沟通或追问...", en: "Follow up or reply..." },
  replyMissing: { zh: "请输入回复内容或添加截图", en: "Please enter a message or add a screenshot" },
  addScreenshot: { zh: "添加截图", en: "Add Screenshot" },
  tooManyScreenshots: { zh: "追问最多上传 3 张截图", en: "You can upload at most 3 screenshots" },
  send: { zh: "发送", en: "Send" },
  sent: { zh: "已发送补充沟通", en: "Message sent" },
  notSent: failed("发送失败", "Failed to send"),
} satisfies Texts;
