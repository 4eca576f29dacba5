import type { NotetypeId } from "../../../core/db/ids";
import { type AnkiNotetype, StockKind } from "../../../core/db/notetypes/AnkiNotetype";
import { stockNotetypeForKind } from "../../../core/db/setup/buildStockNotetypes";
import { type AiCardKind, aiCardFields, isAiCardKind } from "../../../core/net/contract/aiCardFields";
import { revealClozes, scanClozeMarkers } from "../../../core/text/cloze";
import { extractJsonObjects } from "../../../core/text/extractJsonObjects";
import { isJsonMap, type JsonMap } from "../../../core/text/JsonCodec";
import { stripHtmlToSummary } from "../../../core/text/stripHtmlToSummary";
import { placeTexts } from "./placeTexts";
import { writtenHtml } from "./writtenHtml";

/** A card written by the AI. It becomes a note when the learner saves it. */
export interface AiCardDraft {
  readonly id: string;
  /** `undefined` if the collection has no note type with that name. */
  readonly notetypeId?: NotetypeId;
  readonly notetypeName: string;
  readonly fields: readonly DraftField[];
  readonly tags: readonly string[];
  readonly selected: boolean;
}

export interface DraftField {
  readonly name: string;
  /** HTML, as a note stores it. */
  readonly text: string;
}

interface ReadingContext {
  readonly notetypes: readonly AnkiNotetype[];
  /** In milliseconds. Part of the drafts' ids. */
  readonly now: number;
}

/** The built-in note type for each kind of card. */
const stockKinds: Readonly<Record<AiCardKind, number>> = {
  basic: StockKind.basic,
  basic_typing: StockKind.typeAnswer,
  basic_reversed: StockKind.reversed,
  basic_optional_reversed: StockKind.optionalReversed,
  cloze: StockKind.cloze,
  cloze_typing: StockKind.typeToCompare,
  choice: StockKind.choice,
};

export function listFromCards(cards: readonly unknown[], context: ReadingContext): AiCardDraft[] {
  return cards.flatMap((card, index) => {
    if (!isJsonMap(card)) return [];
    const id = `${context.now}_${index}`;
    return `${card.type}`.toLowerCase() === "custom"
      ? (fromCustom(card, id, context.notetypes) ?? [])
      : fromGenerated(card, id);
  });
}

/** Finds the complete cards in a model's text, even if its JSON is invalid or cut off. */
export function listFromRawResult(raw: string, context: ReadingContext): AiCardDraft[] {
  const cards = extractJsonObjects(raw).flatMap((object): unknown[] =>
    Array.isArray(object.cards) ? object.cards : [object],
  );
  return listFromCards(cards.filter(isCard), context);
}

const isCard = (value: unknown) =>
  isJsonMap(value) && ["kind", "type", "front", "text", "question"].some((key) => key in value);

function fromGenerated(card: JsonMap, id: string): AiCardDraft {
  const kindName = `${card.kind}`.toLowerCase();
  const kind = isAiCardKind(kindName) ? kindName : "basic";
  const notetype = stockNotetypeForKind(stockKinds[kind]);
  return {
    id,
    notetypeId: notetype.id,
    notetypeName: notetype.name,
    fields: notetype.flds.map(({ name }, position) => {
      const key = aiCardFields[kind][position] ?? "";
      const text = textOf(card[key]);
      return { name, text: writtenHtml(key === "text" ? withBlanks(text) : text) };
    }),
    tags: [],
    selected: true,
  };
}

function fromCustom(card: JsonMap, id: string, notetypes: readonly AnkiNotetype[]): AiCardDraft | undefined {
  if (!isJsonMap(card.fields)) return undefined;
  const notetypeName = textOf(card.notetype_name);
  const plain = (name: string) => name.trim().toLowerCase();
  const notetype = notetypes.find(({ name }) => plain(name) === plain(notetypeName));
  const fields = Object.entries(card.fields).map(([name, value]) => ({
    name,
    text: writtenHtml(textOf(value)),
  }));
  const texts = notetype && placeTexts(notetype, fields);
  return {
    id,
    notetypeId: notetype?.id,
    notetypeName: notetype?.name ?? notetypeName,
    fields: notetype?.flds.map(({ name }, position) => ({ name, text: texts![position]! })) ?? fields,
    tags: Array.isArray(card.tags) ? card.tags.map(textOf) : [],
    selected: true,
  };
}

/** Turns lists and objects into lines. `false` becomes an empty field, because any text counts as yes. */
function textOf(value: unknown): string {
  if (Array.isArray(value)) return value.map(textOf).join("\n");
  if (isJsonMap(value))
    return Object.entries(value)
      .map(([name, part]) => `${name}: ${textOf(part)}`)
      .join("\n");
  if (value === true) return "y";
  return value === undefined || value === null || value === false ? "" : `${value}`;
}

/** Turns text in brackets into blanks, unless there are blanks already. Skips formulas. */
function withBlanks(text: string): string {
  if (scanClozeMarkers(text).length > 0) return text;
  let count = 0;
  return text.replace(/\\\(.*?\\\)|【(.*?)】|\((.*?)\)/g, (whole, wide?: string, round?: string) => {
    const inner = wide || round;
    if (!inner) return whole;
    count += 1;
    return `{{c${count}::${inner}}}`;
  });
}

const maxTopicLength = 30;

/** Returns the topic of a draft: the first words of its first field. */
export const topicSummary = ({ fields }: AiCardDraft): string =>
  [...stripHtmlToSummary(revealClozes(fields[0]?.text ?? ""))].slice(0, maxTopicLength).join("");
