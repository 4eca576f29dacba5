import type { ComponentType, SVGProps } from "react";
import ResolvedIcon from "~icons/material-symbols/check-circle-rounded";
import RejectedIcon from "~icons/material-symbols/info-outline-rounded";
import PendingIcon from "~icons/material-symbols/schedule-rounded";
import type { reportReasons } from "../../core/net/contract/market";
import type { Text } from "../../core/text/Text";

type ReportReason = (typeof reportReasons)[number];

/** Why a deck is reported. Older reports may have "violence", which can no longer be chosen. */
type DeckReportReason = ReportReason | "violence";

export const reportReasonLabels: Readonly<Record<DeckReportReason, Text>> = {
  copyright: { zh: "侵权盗版", en: "Copyright Infringement" },
  porn: { zh: "低俗色情", en: "Pornography / Vulgarity" },
  political: { zh: "违法违规/敏感信息", en: "Illegal / Sensitive Content" },
  violence: { zh: "暴恐暴力/违禁信息", en: "Violence / Restricted Content" },
  spam: { zh: "虚假广告/引流欺诈", en: "Spam / Fraudulent Ads" },
  other: { zh: "其他违规内容", en: "Other Violations" },
};

export const reportReasonLabel = (reason: string): Text =>
  reportReasonLabels[reason as DeckReportReason] ?? reportReasonLabels.other;

export const reportReasonDetails: Readonly<Record<ReportReason, Text>> = {
  copyright: {
    zh: "未经版权方许可擅自搬运、翻印或销售受保护内容",
    en: "Unauthorized copying, reprint, or sale of protected content",
  },
  porn: {
    zh: "含有露骨色情、淫秽暴力或性暗示内容",
    en: "Contains sexually explicit, violent, or suggestive content",
  },
  political: {
    zh: "涉政、违规敏感言论或违反法律法规内容",
    en: "Politically sensitive or violating relevant laws and regulations",
  },
  spam: {
    zh: "诱导添加联系方式、虚假营销或欺诈诈骗",
    en: "Soliciting external contact, fraudulent marketing, or scam",
  },
  other: {
    zh: "题库排版严重错误、恶意乱码等破坏体验行为",
    en: "Severe layout corruption, malicious garbled text, etc.",
  },
};

interface Status {
  readonly tone: "warning" | "success" | "neutral";
  readonly icon: ComponentType<SVGProps<SVGSVGElement>>;
  readonly label: Text;
  readonly detail: Text;
}

const statuses: Readonly<Record<string, Status>> = {
  pending: {
    tone: "warning",
    icon: PendingIcon,
    label: { zh: "审核中", en: "Under Review" },
    detail: {
      zh: "安全合规团队正在对被举报卡包的内容及版权凭证进行复核，处理时限通常为24小时内。",
      en: "The security and compliance team is reviewing the content and copyright credentials of the reported deck. Reviews typically conclude within 24 hours.",
    },
  },
  resolved: {
    tone: "success",
    icon: ResolvedIcon,
    label: { zh: "已处置", en: "Resolved" },
    detail: {
      zh: "经核实，该卡包确实存在违规或侵权事实，平台已执行下架处置并限制相关分发。感谢您共同维护健康的学习环境！",
      en: "Upon investigation, confirmed violations or copyright infringements were found. The deck has been taken down. Thank you for maintaining a healthy learning environment!",
    },
  },
  rejected: {
    tone: "neutral",
    icon: RejectedIcon,
    label: { zh: "已驳回", en: "Rejected" },
    detail: {
      zh: "经合规团队多维度审核，暂未核实到确凿的违规事实。若您有更详实的证明材料，可随时发起进一步说明。",
      en: "After review by our compliance team, insufficient evidence of violation was found. If you have further documentation, you may submit additional details.",
    },
  },
};

/** An unknown status counts as pending. */
export const reportStatusOf = (status: string): Status => statuses[status] ?? statuses.pending!;
