import { ankiCard } from "../../core/db/AnkiCard";
import { type AnkiNote, ankiNote, type NoteParts, noteFromFlds } from "../../core/db/AnkiNote";
import { appDatabaseProvider, collectionChangeCounter } from "../../core/db/appDatabaseProvider";
import { type CardId, defaultDeckId, type NoteId, type NotetypeId } from "../../core/db/ids";
import type { AnkiNotetype, AnkiTemplate } from "../../core/db/notetypes/AnkiNotetype";
import { type NoteRole, noteLayout } from "../../core/db/notetypes/noteLayout";
import { atomFamily } from "../../core/state/atomFamily";
import { loaded } from "../../core/state/loaded";
import { clozeNumbersOf } from "../../core/text/cloze";
import { type Language, sameInBoth, type Text } from "../../core/text/Text";
import { DailyCardItem } from "../cards/DailyCardItem";
import type { TemplateLook } from "../cards/templateLooks";

const maxPreviewNotes = 10;

export interface PreviewNote {
  readonly note: AnkiNote;
  readonly deckName?: string;
}

/** The learner's newest notes of a type, for previews of its templates. */
export const notetypePreviewNotesProvider = atomFamily((id: NotetypeId) =>
  loaded(async (get): Promise<PreviewNote[]> => {
    get(collectionChangeCounter);
    const rows = await get(appDatabaseProvider).runSelect<NoteParts & { deckName: string | null }>(
      `SELECT *, (SELECT name FROM decks WHERE id = (SELECT did FROM cards WHERE nid = notes.id LIMIT 1)) AS deckName
       FROM notes WHERE mid = ? ORDER BY id DESC LIMIT ?`,
      [id, maxPreviewNotes],
    );
    return rows.map(({ deckName, ...row }) => ({ note: noteFromFlds(row), deckName: deckName ?? undefined }));
  }),
);

/** Returns a card of this note as in a study session. The template need not be stored. */
export function previewItem(
  notetype: AnkiNotetype,
  template: Pick<AnkiTemplate, "qfmt" | "afmt" | "ord">,
  { note, deckName }: PreviewNote,
  look?: TemplateLook,
): DailyCardItem {
  // A cloze note has a card for each number, and the lowest one may be higher than 1.
  const [firstBlank = 1] = notetype.type === 1 ? clozeNumbersOf(note.flds.join("\n")) : [];
  const ord = notetype.type === 1 ? firstBlank - 1 : template.ord;
  const previewTemplate = { ...notetype.tmpls[0], ...template, ord } as AnkiTemplate;
  return new DailyCardItem({
    card: ankiCard({ id: 0 as CardId, nid: note.id, did: defaultDeckId, ord }),
    note,
    deckName,
    notetype: { ...notetype, tmpls: [previewTemplate] },
    override: look,
  });
}

/** A sample note, for note types without notes. */
export function sampleNote(notetype: AnkiNotetype, language: Language): PreviewNote {
  const { editor, positions } = noteLayout(notetype);
  const flds = notetype.flds.map(({ name, formatConfig }) =>
    formatConfig.contentType === "imageOcclusion" ? sampleMask : mockFieldValue(name)[language],
  );
  // A choice question needs options and an answer, whatever its fields are named.
  if (editor === "choice")
    for (const [role, text] of Object.entries(sampleChoice)) {
      const position = positions[role as NoteRole];
      if (position !== undefined) flds[position] = text[language];
    }
  return {
    note: ankiNote({ id: 0 as NoteId, guid: "preview", mid: notetype.id, tags: "preview", flds }),
    deckName: { zh: "示例卡包", en: "Sample deck" }[language],
  };
}

const sampleChoice = {
  question: { zh: "一年中白昼最长的是哪一天？", en: "Which day of the year has the most daylight?" },
  options: {
    zh: "A. 春分<br>B. 夏至<br>C. 冬至",
    en: "A. Spring equinox<br>B. Summer solstice<br>C. Winter solstice",
  },
  answer: sameInBoth("B"),
  explanation: {
    zh: "这一天太阳直射北回归线。",
    en: "The sun is directly above the Tropic of Cancer on that day.",
  },
} satisfies Partial<Record<NoteRole, Text>>;

/** A landscape. */
const samplePicture = `data:image/svg+xml,${encodeURIComponent(
  '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 320 180"><rect width="320" height="180" fill="#dbeafe"/><circle cx="246" cy="52" r="20" fill="#fde68a"/><path d="M0 180 92 74l58 62 42-42 128 86z" fill="#86b8a0"/></svg>',
)}`;

/** Covers the sun in the picture. */
const sampleMask = "{{c1::image-occlusion:ellipse:left=0.69:top=0.15:width=0.16:height=0.28:oi=true}}";

const samples: readonly [names: readonly string[], value: Text][] = [
  [["front", "正面", "问题", "question"], { zh: "问题：ephemeral", en: "Question: ephemeral" }],
  [
    ["back", "背面", "答案", "answer"],
    { zh: "答案：adj. 转瞬即逝的，短暂的", en: "Answer: adj. lasting a very short time" },
  ],
  [
    ["text", "文本", "正文", "content"],
    {
      zh: "内容：Anki 能够帮助你使用 {{c1::间隔重复::记忆算法}} 高效复习卡片。",
      en: "Content: Cards stick in your memory through {{c1::spaced repetition::a way to learn}}.",
    },
  ],
  [
    ["back extra", "backextra", "背面额外", "补充说明", "extra"],
    {
      zh: "补充说明：：SuperMemo 2 (SM-2) 是 Anki 经典的调度算法之一。",
      en: "More: the time between two reviews grows with your memory.",
    },
  ],
  [["add reverse", "addreverse", "添加反向", "双向"], sameInBoth("y")],
  [
    ["image", "图片", "图像"],
    sameInBoth(`<img src="${samplePicture}" style="max-width: 100%; border-radius: 8px;">`),
  ],
  [
    ["occlusions", "遮挡"],
    {
      zh: "遮挡：{{c1::额叶 (Frontal Lobe)}} 控制高级认知与决策能力。",
      en: "Masks: the {{c1::frontal lobe}} is where we plan and decide.",
    },
  ],
  [["header", "页眉", "标题"], { zh: "标题：大脑解剖学基础知识", en: "Header: the parts of the brain" }],
  [
    ["comments", "备注", "注释"],
    { zh: "注释：医学神经解剖学基础预备知识点。", en: "Comments: good to know before neuroanatomy." },
  ],
  [["word", "单词"], sameInBoth("serendipity")],
  [["phonetic", "audio", "音标", "读音"], sameInBoth("/ˌser.ənˈdɪp.ə.ti/")],
  [["example", "例句"], sameInBoth("We found this charming cafe by pure serendipity.")],
];

/** Returns a sample text for a field by its name. */
function mockFieldValue(name: string): Text {
  const word = name.trim().toLowerCase();
  const sample = samples.find(([names]) => names.includes(word));
  return sample?.[1] ?? { zh: `示例 ${name}`, en: `Sample ${name}` };
}
