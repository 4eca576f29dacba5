import type { AnkiNoteField, AnkiNotetype } from "../../core/db/notetypes/AnkiNotetype";
import type { Text } from "../../core/text/Text";

/** The names of built-in fields, in the learner's language. */
const builtInNames: readonly (readonly [names: readonly string[], shown: Text])[] = [
  [["front", "正面"], { zh: "正面", en: "Front" }],
  [["back", "背面"], { zh: "背面", en: "Back" }],
  [["text", "文本"], { zh: "文本", en: "Text" }],
  [["back extra", "背面补充"], { zh: "背面补充", en: "Back Extra" }],
  [["add reverse", "添加翻转卡", "添加翻转"], { zh: "添加翻转卡", en: "Add Reverse" }],
  [["image", "图片"], { zh: "图片", en: "Image" }],
  [["header", "标题"], { zh: "页眉/标题", en: "Header" }],
  [["occlusions", "遮罩"], { zh: "遮挡区域", en: "Occlusions" }],
  [["comments", "备注"], { zh: "备注/评论", en: "Comments" }],
  [["question", "题目", "问题"], { zh: "题目", en: "Question" }],
  [["options", "选项"], { zh: "选项", en: "Options" }],
  [["answer", "答案"], { zh: "答案", en: "Answer" }],
  [["explanation", "解析"], { zh: "解析", en: "Explanation" }],
];

export const fieldDisplayLabel = (notetype: AnkiNotetype, { name }: AnkiNoteField): Text =>
  fieldLabel(notetype, name);

/** Returns the name of a field to show. Only built-in note types are translated. */
export function fieldLabel({ preventDeletion }: Pick<AnkiNotetype, "preventDeletion">, name: string): Text {
  const entry = preventDeletion && builtInNames.find(([names]) => names.includes(name.trim().toLowerCase()));
  return entry ? entry[1] : { zh: name, en: name };
}

export function fieldHint(notetype: AnkiNotetype, field: AnkiNoteField): Text {
  const { description, formatConfig } = field;
  const ownHint = formatConfig.placeholder || (notetype.preventDeletion ? "" : description);
  if (ownHint) return { zh: ownHint, en: ownHint };
  const { zh, en } = fieldDisplayLabel(notetype, field);
  return { zh: `请输入${zh}内容...`, en: `Enter ${en}...` };
}
