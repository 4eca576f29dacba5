import type { Text } from "../../src/core/text/Text";

/** Why a document could not be read, for the learner. */
export const documentErrors = {
  unreadable: { zh: "文件已损坏或格式不受支持", en: "This file is damaged or its format isn't supported" },
  locked: {
    zh: "文件有密码保护，请先去除密码",
    en: "This file is password-protected. Please remove the password first.",
  },
  tooLarge: {
    zh: "文件内容过大，请拆分后再上传",
    en: "There's too much text in this file. Please split it into smaller ones.",
  },
  empty: {
    zh: "没有找到文字。如果是扫描件，可以改用拍照识别",
    en: "There is no text in this file. If these are scanned pages, take photos of them instead.",
  },
  slow: {
    zh: "解析时间过长，请拆分后再上传",
    en: "This took too long to read. Please split it into smaller files.",
  },
  lost: { zh: "解析中断，请重新上传", en: "Reading was interrupted. Please upload it again." },
} satisfies Record<string, Text>;

export type DocumentErrorKind = keyof typeof documentErrors;
