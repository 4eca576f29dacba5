import type { Text, Texts } from "../../../core/text/Text";

export const texts = {
  reviewNotSaved: ({ zh, en }: Text) => ({
    zh: `复习记录保存失败：${zh}`,
    en: `Failed to save review record: ${en}`,
  }),
} satisfies Texts;
