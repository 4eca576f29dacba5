import type { AnkiCard } from "../../core/db/AnkiCard";
import type { AnkiNote } from "../../core/db/AnkiNote";
import { type AnkiNotetype, type AnkiTemplate, StockKind } from "../../core/db/AnkiNotetype";
import { stockNotetypeForKind } from "../../core/db/buildStockNotetypes";
import { type DeckConfig, deckConfig } from "../../core/db/DeckConfig";
import { defaultDeckConfigId } from "../../core/db/ids";
import {
  type CardToRender,
  type RenderedCardSides,
  renderCardSides,
} from "../anki/domain/render/renderCardSides";

type FieldValues = CardToRender["fieldValues"];

/** Takes the place of a card's own template. */
export interface TemplateOverride {
  readonly qfmt: string;
  readonly afmt: string;
  /** Empty: that of the note type. */
  readonly css: string;
  readonly usesWebView: boolean;
}

export interface DailyCardParts {
  readonly card: AnkiCard;
  readonly note: AnkiNote;
  readonly notetype: AnkiNotetype;
  /** Of the card's deck; the usual ones where it has none. */
  readonly options?: DeckConfig;
  readonly override?: TemplateOverride;
  /** Epoch milliseconds of the card's last entry in the review log. */
  readonly lastReview?: number;
  /** For a card with several blanks: a JSON object from blank index to text. */
  readonly typedAnswer?: string;
}

const usualOptions = deckConfig({ id: defaultDeckConfigId });

/** A card with all that is needed to show it; every card view takes one. It renders when it is first looked at. */
export class DailyCardItem {
  readonly card: AnkiCard;
  readonly note: AnkiNote;
  readonly notetype: AnkiNotetype;
  readonly options: DeckConfig;
  private sides: RenderedCardSides | undefined;

  constructor(private readonly parts: DailyCardParts) {
    this.card = parts.card;
    this.note = parts.note;
    this.notetype = parts.notetype;
    this.options = parts.options ?? usualOptions;
  }

  get showTimer(): boolean {
    return this.options.timer === 1;
  }

  get autoplay(): boolean {
    return this.options.autoplay;
  }

  get replayQuestion(): boolean {
    return this.options.replayq;
  }

  get isBeautified(): boolean {
    return this.parts.override !== undefined;
  }

  /** The card is drawn as a page of its own, in a sandboxed frame. */
  get usesWebView(): boolean {
    return this.parts.override?.usesWebView ?? false;
  }

  get css(): string {
    return this.parts.override?.css || this.notetype.css;
  }

  get lastReview(): number | undefined {
    return this.parts.lastReview;
  }

  get typedAnswer(): string | undefined {
    return this.parts.typedAnswer;
  }

  get fieldValues(): FieldValues {
    return fieldValues(this.notetype, this.note);
  }

  get rendered(): RenderedCardSides {
    const { qfmt, afmt } = this.parts.override ?? templateOf(this.notetype, this.card.ord);
    this.sides ??= renderCardSides({
      questionFormat: qfmt,
      answerFormat: afmt,
      cardOrdinal: this.card.ord,
      fieldValues: this.fieldValues,
      typedAnswer: this.typedAnswer,
    });
    return this.sides;
  }

  /** The same card, with the learner's answer compared on its back. */
  withTypedAnswer(typedAnswer: string): DailyCardItem {
    return new DailyCardItem({ ...this.parts, typedAnswer });
  }
}

/** Cards of a cloze note all share its first template. */
export function templateOf({ tmpls }: AnkiNotetype, ord: number): AnkiTemplate {
  return tmpls[ord] ?? tmpls[0] ?? stockNotetypeForKind(StockKind.basic).tmpls[0]!;
}

/** By field name. The first two fields also answer to the names that most templates use. */
function fieldValues({ flds: fields }: AnkiNotetype, { flds: texts }: AnkiNote): FieldValues {
  const values = new Map(fields.slice(0, texts.length).map((field, index) => [field.name, texts[index]!]));
  for (const [index, names] of [
    ["Text", "Front"],
    ["Back Extra", "Back"],
  ].entries()) {
    const text = texts[index];
    if (text === undefined) continue;
    for (const name of names) if (!values.has(name)) values.set(name, text);
  }
  return values;
}
