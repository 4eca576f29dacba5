import type { AnkiCard } from "../../core/db/AnkiCard";
import type { AnkiNote } from "../../core/db/AnkiNote";
import { type DeckConfig, deckConfig } from "../../core/db/DeckConfig";
import { defaultDeckConfigId } from "../../core/db/ids";
import type { AnkiNotetype } from "../../core/db/notetypes/AnkiNotetype";
import { fieldPositions } from "../../core/db/notetypes/fieldPositions";
import { ownDeckName } from "../../core/text/deckNames";
import { escapeHtml } from "../../core/text/html";
import { needsOwnPage } from "../render/needsOwnPage";
import { type CardToRender, type RenderedCardSides, renderCardSides } from "../render/renderCardSides";
import { type DailyCardParts, templateOf } from "./readCardParts";
import { shownField } from "./shownField";

type FieldValues = CardToRender["fieldValues"];

const defaultOptions = deckConfig({ id: defaultDeckConfigId });

/** A card with everything that card views need. It is rendered on first use. */
export class DailyCardItem {
  readonly card: AnkiCard;
  readonly note: AnkiNote;
  readonly notetype: AnkiNotetype;
  readonly options: DeckConfig;
  private sides: RenderedCardSides | undefined;
  private isOwnPage: boolean | undefined;

  constructor(private readonly parts: DailyCardParts) {
    this.card = parts.card;
    this.note = parts.note;
    this.notetype = parts.notetype;
    this.options = parts.options ?? defaultOptions;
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

  /** Whether the card is shown as a page, in a sandboxed frame. */
  get usesWebView(): boolean {
    this.isOwnPage ??=
      this.parts.override?.usesWebView ??
      needsOwnPage({
        formats: this.formats,
        css: this.css,
        cardOrdinal: this.card.ord,
        sides: this.rendered,
      });
    return this.isOwnPage;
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

  private get formats(): [question: string, answer: string] {
    const { qfmt, afmt } = this.parts.override ?? templateOf(this.notetype, this.card.ord);
    return [qfmt, afmt];
  }

  get rendered(): RenderedCardSides {
    const [questionFormat, answerFormat] = this.formats;
    this.sides ??= renderCardSides({
      questionFormat,
      answerFormat,
      cardOrdinal: this.card.ord,
      fieldValues: fieldValues(this.notetype, { flds: shownTexts(this.notetype, this.note) }),
      variables: cardVariables(this.parts),
      typedAnswer: this.typedAnswer,
    });
    return this.sides;
  }

  /** The same card, with the typed answer compared on its back. */
  withTypedAnswer(typedAnswer: string): DailyCardItem {
    return new DailyCardItem({ ...this.parts, typedAnswer });
  }
}

/** Values that templates can use besides the fields. */
function cardVariables({ card, note, notetype, deckName = "" }: DailyCardParts): FieldValues {
  const flag = card.flags & 7;
  const variables = {
    Tags: note.tags.trim(),
    Type: notetype.name,
    Deck: deckName,
    Subdeck: ownDeckName(deckName),
    Card: templateOf(notetype, card.ord).name,
    CardFlag: flag ? `flag${flag}` : "",
  };
  return new Map(Object.entries(variables).map(([name, text]) => [name, escapeHtml(text)]));
}

const shownTexts = ({ flds: fields }: AnkiNotetype, { flds: texts }: AnkiNote) =>
  texts.map((text, position) => {
    const field = fields[position];
    return field ? shownField(field, text) : text;
  });

function fieldValues(notetype: AnkiNotetype, { flds: texts }: Pick<AnkiNote, "flds">): FieldValues {
  const values = [...fieldPositions(notetype)].map(([name, position]) => [name, texts[position]] as const);
  return new Map(values.filter((entry): entry is [string, string] => entry[1] !== undefined));
}
