import type { Text, Texts } from "../../core/text/Text";

export const texts = {
  notetypes: { zh: "数据类型", en: "Note Types" },
  searchNotetypes: { zh: "搜索笔记类型名称...", en: "Search note type name..." },
  noNotetypeFound: { zh: "未找到相关数据类型", en: "No matching note type found" },
  all: { zh: "全部", en: "All" },
  custom: { zh: "自定义", en: "Custom" },
  source: { zh: "来源", en: "Source" },
  builtin: { zh: "内置", en: "Built-in" },
  derivedFrom: ({ zh, en }: Text) => ({ zh: `基于 ${zh} 派生`, en: `Derived from ${en}` }),
  fieldCount: (count: number) => ({ zh: `${count} 字段`, en: count === 1 ? "1 field" : `${count} fields` }),
} satisfies Texts;
