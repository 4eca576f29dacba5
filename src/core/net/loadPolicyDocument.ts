import type { ApiClient } from "./ApiClient";
import { ApiException, networkErrorCodes } from "./ApiException";

export type PolicyDocumentKey = "user_agreement" | "privacy_policy" | "third_party_sdk";

function languagesFor({ language, region }: Intl.Locale): string[] {
  const exactLocale = region ? `${language}_${region}`.toLowerCase() : language;
  const others = language === "zh" ? ["zh_cn", "zh", "en"] : ["en", "zh_cn", "zh"];
  return [...new Set([exactLocale, language, ...others])];
}

/** Loads a document in the first of the learner's languages that the server has. */
export async function loadPolicyDocument(
  client: ApiClient,
  { document, locale, signal }: { document: PolicyDocumentKey; locale: Intl.Locale; signal?: AbortSignal },
): Promise<string> {
  for (const language of languagesFor(locale)) {
    const path = `/markdown/${document}/${language}.md`;
    try {
      const response = await client.open({ method: "GET", path, signal });
      const text = await response.text();
      if (text.trim()) return text;
    } catch (error) {
      if (!(error instanceof ApiException)) throw error;
    }
  }
  throw new ApiException(networkErrorCodes.failed, {
    zh: "无法加载协议文档，请检查网络连接",
    en: "Failed to load agreement document. Please check your network connection.",
  });
}
