import { expect, it } from "vitest";
import { ankiCard } from "../../core/db/AnkiCard";
import { ankiNote } from "../../core/db/AnkiNote";
import type { CardId, DeckId, NoteId, NotetypeId } from "../../core/db/ids";
import {
  ankiNotetype,
  cardTemplate,
  defaultFieldFormat,
  type FieldFormatConfig,
  noteField,
} from "../../core/db/notetypes/AnkiNotetype";
import { DailyCardItem } from "./DailyCardItem";
import { shownField } from "./shownField";

const question = (qfmt: string, ...fields: string[]) => {
  const notetype = ankiNotetype({
    id: 1 as NotetypeId,
    name: "Words",
    flds: fields.map((name, ord) => noteField({ name, ord })),
    tmpls: [cardTemplate({ name: "Say it", ord: 0, qfmt, afmt: "" })],
  });
  const note = ankiNote({ id: 1 as NoteId, guid: "", mid: notetype.id, flds: fields, tags: " a b " });
  const card = ankiCard({ id: 1 as CardId, nid: note.id, did: 1 as DeckId, ord: 0, flags: 2 });
  return new DailyCardItem({ card, note, notetype, deckName: "French::<Verbs>" }).rendered.questionHtml;
};

it("lets templates use the deck's name, tags and so on, unless a field has the same name", () => {
  expect(question("{{Deck}}|{{Subdeck}}|{{Tags}}|{{Type}}|{{Card}}|{{CardFlag}}", "Front")).toBe(
    "French::&lt;Verbs&gt;|&lt;Verbs&gt;|a b|Words|Say it|flag2",
  );
  expect(question("{{#Tags}}{{Tags}}{{/Tags}}", "Front", "Tags")).toBe("Tags");
});

it.each<[what: string, format: Partial<FieldFormatConfig>, text: string, shown: string]>([
  [
    "code",
    { contentType: "code" },
    "if a &lt; b:<br>  c",
    '<pre><code class="line-numbers">if a &lt; b:\n  c</code></pre>',
  ],
  ["an empty field for code", { contentType: "code" }, "<br>", "<br>"],
  ["formulas", { contentType: "latex", latexDisplayMode: true }, "a [inline]$&[/inline]", "a [$$]$&[/$$]"],
])("formats %s according to the field's settings", (_, format, text, shown) => {
  expect(shownField({ formatConfig: { ...defaultFieldFormat, ...format } }, text)).toBe(shown);
});
