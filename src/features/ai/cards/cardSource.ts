import { maxAiRequestLength } from "../../../core/net/contract/ai";
import { atom } from "../../../core/state/atom";
import { screenLanguageProvider } from "../../../core/state/effectiveLocaleProvider";
import type { Text } from "../../../core/text/Text";
import { documentProvider } from "../documents/documentProvider";
import { type DocumentChunk, nextPortion, textOfChunks, tickedChunks } from "../documents/LearnerDocument";
import { portionLength } from "./cardCount";
import {
  isTextLeftOutProvider,
  photoTextProvider,
  sourceModeProvider,
  typedTextProvider,
} from "./sourceTexts";

export interface CardSource {
  readonly text: string;
  /** The document's chunks that `text` contains. */
  readonly chunks: readonly DocumentChunk[];
}

interface SourceSummary extends CardSource {
  /** How many selected chunks are left for later requests. */
  readonly left: number;
  /** `text` contains the learner's own text. */
  readonly hasText: boolean;
}

/** In characters. Leaves room for the longest chunk. */
export const maxOwnTextLength = maxAiRequestLength - 5000;

/** Marks the start of the learner's own text for the model. */
const ownTextMark: Text = { zh: "--- 用户补充文本 ---", en: "--- User Supplemental Text ---" };

const onlyText = (text: string): SourceSummary => ({ text, chunks: [], left: 0, hasText: true });

/** The text for the next cards, depending on the page's mode. */
export const cardSourceProvider = atom((get): SourceSummary => {
  const mode = get(sourceModeProvider);
  const typedText = get(typedTextProvider).trim();
  if (mode === "text") return onlyText(typedText);
  if (mode === "photo") return onlyText(get(photoTextProvider).trim());
  const ownText = get(isTextLeftOutProvider) || typedText.length > maxOwnTextLength ? "" : typedText;
  const document = get(documentProvider);
  const chunks = document ? nextPortion(document, portionLength - ownText.length) : [];
  const mark = `\n\n${ownTextMark[get(screenLanguageProvider)]}\n`;
  return {
    text: [textOfChunks(chunks).trim(), ownText].filter(Boolean).join(mark),
    chunks,
    left: document ? tickedChunks(document).length - chunks.length : 0,
    hasText: ownText !== "",
  };
});

/** Whether `source` contains the learner's `text`. */
export const holdsText = (source: string, text: string): boolean =>
  source === text || Object.values(ownTextMark).some((mark) => source.endsWith(`\n${mark}\n${text}`));
