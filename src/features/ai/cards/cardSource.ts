import { longestAiRequest } from "../../../core/net/contract/ai";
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
  /** The pieces of a document that are in it. */
  readonly chunks: readonly DocumentChunk[];
}

interface ShownSource extends CardSource {
  /** How many ticked pieces wait for the next time. */
  readonly left: number;
  /** It holds a text of the learner's own. */
  readonly hasText: boolean;
}

/** Leaves room for the longest chunk. */
export const longestOwnText = longestAiRequest - 5000;

/** Tells the model where the learner's own text begins. */
const ownTextMark: Text = { zh: "--- 用户补充文本 ---", en: "--- User Supplemental Text ---" };

const onlyText = (text: string): ShownSource => ({ text, chunks: [], left: 0, hasText: true });

/** What the next cards are made of: always what the page shows, and all of it. */
export const cardSourceProvider = atom((get): ShownSource => {
  const mode = get(sourceModeProvider);
  const typed = get(typedTextProvider).trim();
  if (mode === "text") return onlyText(typed);
  if (mode === "photo") return onlyText(get(photoTextProvider).trim());
  const own = get(isTextLeftOutProvider) || typed.length > longestOwnText ? "" : typed;
  const document = get(documentProvider);
  const chunks = document ? nextPortion(document, portionLength - own.length) : [];
  const mark = `\n\n${ownTextMark[get(screenLanguageProvider)]}\n`;
  return {
    text: [textOfChunks(chunks).trim(), own].filter(Boolean).join(mark),
    chunks,
    left: document ? tickedChunks(document).length - chunks.length : 0,
    hasText: own !== "",
  };
});

/** Whether cards of this source are cards of that text, too. */
export const holdsText = (source: string, text: string): boolean =>
  source === text || Object.values(ownTextMark).some((mark) => source.endsWith(`\n${mark}\n${text}`));
