import type {
  AnkiNoteField,
  FieldContentType,
  FieldFormatConfig,
} from "../../../core/db/notetypes/AnkiNotetype";
import { sameInBoth, type Text } from "../../../core/text/Text";

/** The part of a field that the options sheet edits: everything but its name and position. */
export type FieldOptions = Pick<
  AnkiNoteField,
  | "sticky"
  | "plainText"
  | "collapsed"
  | "preventDeletion"
  | "excludeFromSearch"
  | "rtl"
  | "font"
  | "size"
  | "formatConfig"
>;

export function fieldOptionsOf(field: AnkiNoteField): FieldOptions {
  const { sticky, plainText, collapsed, preventDeletion, excludeFromSearch, rtl, font, size, formatConfig } =
    field;
  return {
    sticky,
    plainText,
    collapsed,
    preventDeletion,
    excludeFromSearch,
    rtl,
    font,
    size,
    formatConfig,
  };
}

/** In a plain-text field, pasted text must lose its formatting, too. */
export const appliedOptions = (options: FieldOptions): FieldOptions => ({
  ...options,
  plainText: options.plainText || options.formatConfig.contentType === "plainText",
});

type KeysOf<Of, Value> = { [Key in keyof Of]: Of[Key] extends Value ? Key : never }[keyof Of];

interface OptionText {
  readonly label: Text;
  readonly help?: Text;
}
interface Choice {
  readonly value: string;
  readonly label: Text;
}

/** A row of the options sheet. `of` is an option of the field, `format` one of its content type. */
export type FieldOptionRow = OptionText &
  (
    | { readonly kind: "switch"; readonly of: KeysOf<FieldOptions, boolean> }
    | { readonly kind: "switch"; readonly format: KeysOf<FieldFormatConfig, boolean> }
    | { readonly kind: "choice"; readonly of: "font"; readonly choices: readonly Choice[] }
    | { readonly kind: "text"; readonly format: "placeholder"; readonly example: Text }
    | { readonly kind: "size" }
    | { readonly kind: "contentType" }
  );

export interface FieldOptionGroup {
  readonly title: Text;
  readonly rows: readonly FieldOptionRow[];
  /** Only shown for these content types. */
  readonly only?: readonly FieldContentType[];
}

const singleMediaOnly: FieldOptionRow = {
  kind: "switch",
  format: "singleMediaOnly",
  label: { zh: "仅允许单项媒体", en: "One File Only" },
  help: {
    zh: "限制该字段仅存储一个多媒体文件，重新上传或录入时将自动覆盖旧内容。",
    en: "The field holds a single file. A new one replaces the old one.",
  },
};

export type FieldOptionTab = "content" | "behavior" | "typography" | "system";

export const fieldOptionTabs: Readonly<
  Record<FieldOptionTab, { label: Text; groups: readonly FieldOptionGroup[] }>
> = {
  content: {
    label: { zh: "内容格式", en: "Kind" },
    groups: [
      {
        title: { zh: "字段内容格式类型", en: "Content Type" },
        rows: [{ kind: "contentType", label: { zh: "字段内容格式类型", en: "Content Type" } }],
      },
      {
        title: { zh: "媒体专属配置", en: "Media" },
        only: ["image", "video"],
        rows: [singleMediaOnly],
      },
      {
        title: { zh: "音频专属配置", en: "Audio" },
        only: ["audio"],
        rows: [
          singleMediaOnly,
          {
            kind: "switch",
            format: "allowRecord",
            label: { zh: "快捷现场录音", en: "Recording" },
            help: {
              zh: "开启后，在卡片添加与编辑页面中该字段工具栏会提供便捷的麦克风录音按钮。",
              en: "Shows a microphone button beside the field while you write a card.",
            },
          },
          {
            kind: "switch",
            format: "allowTts",
            label: { zh: "TTS 语音朗读合成", en: "Text to Speech" },
            help: {
              zh: "开启后支持通过字段中的文字自动生成外语发音，快速插入音频。",
              en: "Turns text into speech and inserts it as audio.",
            },
          },
        ],
      },
      {
        title: { zh: "LaTeX 公式专属配置", en: "Formula" },
        only: ["latex"],
        rows: [
          {
            kind: "switch",
            format: "latexDisplayMode",
            label: { zh: "独立块公式居中展示", en: "On Its Own Line" },
            help: {
              zh: "开启后，卡片上的公式独占一行并居中显示。",
              en: "On the card, each formula stands centered on a line of its own.",
            },
          },
        ],
      },
      {
        title: { zh: "代码块专属配置", en: "Code" },
        only: ["code"],
        rows: [
          {
            kind: "switch",
            format: "codeShowLineNumbers",
            label: { zh: "显示代码行号", en: "Line Numbers" },
            help: {
              zh: "开启后，卡片上的代码带有行号。",
              en: "Numbers the lines on the card.",
            },
          },
        ],
      },
    ],
  },
  behavior: {
    label: { zh: "录入行为", en: "Input" },
    groups: [
      {
        title: { zh: "连续录入体验", en: "Adding Cards in a Row" },
        rows: [
          {
            kind: "switch",
            of: "sticky",
            label: { zh: "制卡后保留内容", en: "Keep the Text" },
            help: {
              zh: "添加新笔记/卡片后保留当前输入框的内容不被清空，方便连续批量录入结构相似的内容。",
              en: "After a card is saved, the text stays for the next one.",
            },
          },
          {
            kind: "switch",
            of: "collapsed",
            label: { zh: "默认折叠输入框", en: "Collapsed by Default" },
            help: {
              zh: "在添加与编辑卡片页面中默认收起该字段输入区域，节省屏幕空间，点击即可展开。",
              en: "Takes less room while you write; a tap expands it.",
            },
          },
        ],
      },
      {
        title: { zh: "提示", en: "Hint" },
        rows: [
          {
            kind: "text",
            format: "placeholder",
            label: { zh: "输入引导占位词", en: "Placeholder Hint" },
            help: {
              zh: "在编辑页面该字段为空时显示的淡灰色引导占位提示语。",
              en: "Shown in light gray while the field is empty.",
            },
            example: { zh: "如：输入释义...", en: "e.g., Enter the meaning..." },
          },
        ],
      },
    ],
  },
  typography: {
    label: { zh: "排版字体", en: "Font" },
    groups: [
      {
        title: { zh: "编辑视图字体与字号", en: "Font While You Write" },
        rows: [
          {
            kind: "choice",
            of: "font",
            label: { zh: "字段字体族", en: "Font" },
            help: {
              zh: "指定在卡片编辑录入框中此字段优先使用的字体族。",
              en: "Used for this field in the card editor, where your device has it.",
            },
            choices: [
              { value: "Arial", label: { zh: "Arial (默认)", en: "Arial (default)" } },
              { value: "Helvetica", label: sameInBoth("Helvetica") },
              { value: "Times New Roman", label: sameInBoth("Times New Roman") },
              { value: "Courier", label: { zh: "Courier 等宽", en: "Courier" } },
              { value: "Noto Sans", label: { zh: "Noto Sans (多语言)", en: "Noto Sans" } },
            ],
          },
          {
            kind: "size",
            label: { zh: "编辑字号", en: "Size" },
            help: {
              zh: "在卡片编辑录入框中显示的文字大小，20 为标准。",
              en: "Size of the text in the card editor; 20 is the default.",
            },
          },
        ],
      },
      {
        title: { zh: "文字流向与排版", en: "Direction" },
        rows: [
          {
            kind: "switch",
            of: "rtl",
            label: { zh: "从右至左排版", en: "Right to Left" },
            help: {
              zh: "为阿拉伯语、希伯来语、波斯语等右起书写语言开启 RTL 文本流向与对齐。",
              en: "For Arabic, Hebrew, Persian and others.",
            },
          },
        ],
      },
    ],
  },
  system: {
    label: { zh: "系统检索", en: "System" },
    groups: [
      {
        title: { zh: "字段安全保护", en: "Protection" },
        rows: [
          {
            kind: "switch",
            of: "preventDeletion",
            label: { zh: "锁定防误删保护", en: "Protect from Deletion" },
            help: {
              zh: "防止在模板字段管理或批量清理操作中意外删除此关键核心字段。",
              en: "You'll be asked to confirm before this field is removed.",
            },
          },
        ],
      },
    ],
  },
};
