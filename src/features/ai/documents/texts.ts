import type { Texts } from "../../../core/text/Text";

const chunks = (count: number) => (count === 1 ? "1 chunk" : `${count} chunks`);
const words = (count: number) => (count === 1 ? "1 word" : `${count} words`);

export const texts = {
  pick: { zh: "点击选取待分析的长文档", en: "Tap to select a document for analysis" },
  pickButton: { zh: "选择本地文件", en: "Select Local Document" },
  steps: { zh: "三步完成长文档制卡", en: "Three steps to turn a long document into cards" },
  stepSend: { zh: "上传文档", en: "Upload document" },
  stepRead: { zh: "智能切块", en: "Split into chunks" },
  stepMake: { zh: "勾选一键制卡", en: "Select & generate" },
  kept: {
    zh: "其他用户看不到你的文档。文档 7 天后自动删除，你也可以随时删除。",
    en: "No other user can see your document. It's deleted after 7 days, and you can delete it any time.",
  },
  needsLogin: {
    zh: "上传文档需要先登录账号，是否前往登录？",
    en: "Uploading a document requires logging in first. Go to login now?",
  },
  unknownKind: {
    zh: "请选择 PDF、Word（.docx）、EPUB、Markdown 或文本文件",
    en: "Choose a PDF, Word (.docx), EPUB, Markdown or text file",
  },
  tooLarge: { zh: "文档不能超过 20 MB", en: "Documents can be up to 20 MB" },
  sending: (percent: number) => ({
    zh: `正在上传文档 (${percent}%)...`,
    en: `Uploading document (${percent}%)...`,
  }),
  reading: (count: number) => ({
    zh: count > 0 ? `正在解析，已就绪 ${count} 块，可先勾选制卡` : "上传完成，正在解析与切块...",
    en: count > 0 ? `Still reading. ${chunks(count)} ready to use.` : "Upload complete. Reading it now...",
  }),
  ready: (count: number) => ({ zh: `解析就绪 · 共 ${count} 块`, en: `Ready · ${chunks(count)}` }),
  silent: {
    zh: "暂时收不到解析进度，服务器可能仍在解析。",
    en: "Can't get the latest progress. The server may still be reading your document.",
  },
  refresh: { zh: "刷新切块状态", en: "Refresh chunk status" },
  unreadable: { zh: "文档解析失败", en: "This document could not be read" },
  reselect: { zh: "重选", en: "Reselect" },
  remove: { zh: "删除文档", en: "Delete Document" },
  removeBody: {
    zh: "文档及其切块会从服务器删除，已保存的卡片不受影响。",
    en: "The document and its chunks will be deleted from the server. Cards you've saved will stay.",
  },
  removed: { zh: "文档已删除", en: "Document deleted" },
  selected: ({ ticked, total }: { ticked: number; total: number }) => ({
    zh: `已勾选 ${ticked}/${total} 个切块`,
    en: `Selected ${ticked}/${total} chunks`,
  }),
  aboutWords: (count: number) => ({ zh: `预估 ${count} 字`, en: `~${words(count)}` }),
  pruned: (count: number) => ({
    zh: `已自动排除 ${count} 个非正文分块`,
    en: count === 1 ? "1 non-content chunk pruned" : `${count} non-content chunks pruned`,
  }),
  selectAll: { zh: "全选", en: "Select All" },
  deselectAll: { zh: "取消全选", en: "Deselect All" },
  untitled: (number: number) => ({ zh: `第 ${number} 个知识切块`, en: `Knowledge chunk #${number}` }),
  skipped: { zh: "已跳过", en: "Skipped" },
  words: (count: number) => ({ zh: `${count} 字`, en: words(count) }),
  used: { zh: "已制卡", en: "Cards made" },
  wholeText: { zh: "正文详情", en: "Text Detail" },
  noText: { zh: "暂无正文内容", en: "No content available" },
  makeCards: { zh: "预览卡片", en: "Preview Cards" },
  making: { zh: "提炼中...", en: "Extracting..." },
  needsChunks: {
    zh: "请先上传文档并勾选切块，或输入文本内容",
    en: "Please upload a document and select chunks, or enter text content",
  },
  portion: ({ now, left, hasText }: { now: number; left: number; hasText: boolean }) => {
    const zh = [...(now > 0 ? [`${now} 个切块`] : []), ...(hasText ? ["我的文本"] : [])].join("和");
    const en = [...(now > 0 ? [chunks(now)] : []), ...(hasText ? ["my text"] : [])].join(" and ");
    return left > 0
      ? {
          zh: `本次使用 ${zh}，其余 ${left} 个留待下次`,
          en: `Makes cards from ${en}, leaves ${left} for later`,
        }
      : { zh: `本次使用 ${zh}`, en: `Makes cards from ${en}` };
  },
} satisfies Texts;
