import type { Texts } from "../../../core/text/Text";

export const texts = {
  // `AgreementTickRow` replaces the placeholders in <> with links.
  agreement: { zh: "同意 <terms> 和 <privacy>", en: "I agree to the <terms> and the <privacy>" },
  termsOfService: { zh: "用户协议", en: "Terms of Service" },
  privacyPolicy: { zh: "隐私政策", en: "Privacy Policy" },
  thirdParty: { zh: "第三方SDK目录", en: "Third-Party SDKs" },
  licenses: { zh: "查看许可证全文", en: "View full licenses" },
  termsAndPrivacy: { zh: "服务协议与隐私", en: "Terms & Privacy" },
  understood: { zh: "我已了解", en: "Got it" },
} satisfies Texts;
