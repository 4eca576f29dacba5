import { expect, it } from "vitest";
import { ankiCard } from "../../../core/db/AnkiCard";
import { noteFromFlds } from "../../../core/db/AnkiNote";
import type { CardId, DeckId, NoteId } from "../../../core/db/ids";
import { StockKind } from "../../../core/db/notetypes/AnkiNotetype";
import { stockNotetypeForKind } from "../../../core/db/setup/buildStockNotetypes";
import { DailyCardItem } from "../../cards/DailyCardItem";
import { buildCardContentSummary } from "./buildCardContentSummary";

function summaryOf(kind: number, fields: readonly string[], ord = 0) {
  const notetype = stockNotetypeForKind(kind);
  const note = noteFromFlds({ id: 1 as NoteId, guid: "", mid: notetype.id, flds: fields.join("\x1f") });
  const card = ankiCard({ id: 1 as CardId, nid: note.id, did: 1 as DeckId, ord });
  const summary = buildCardContentSummary(new DailyCardItem({ card, note, notetype }));
  return { ...summary, front: legible(summary.front), back: legible(summary.back.en) };
}

/** Shows blanks as `[answer]`. */
const legible = (text: string) => text.replace(/\uFFF9cloze:act:(.*?)\uFFFA/g, "[$1]");

it.each([
  {
    what: "plain text",
    fields: ["<div>Hello&nbsp;<b>wor</b>ld</div>Line", "a &lt;b&gt;"],
    front: "Hello world Line",
    back: "a <b>",
  },
  {
    what: "a formula and code",
    fields: ["Area \\(\\pi r^2\\)", "<code>a &lt; b</code>"],
    front: "Area pi r²",
    back: "a < b",
  },
  { what: "a sound between words", fields: ["one [sound:a.mp3] two", ""], front: "one two", back: "" },
  {
    what: "the second card of a reversed note",
    kind: StockKind.reversed,
    ord: 1,
    fields: ["front", "back"],
    front: "back",
    back: "front",
  },
  {
    what: "a card's own blank, and the others as text",
    kind: StockKind.cloze,
    fields: ["{{c1::<i>Paris</i>::city}} is in {{c2::France}}.", "Extra"],
    front: "[Paris] is in France.",
    back: "Extra",
  },
  {
    what: "no scripts and styles",
    fields: ["<style>.a { color: red }</style>word<script>if (a<b) show('x')</script> two", ""],
    front: "word two",
    back: "",
  },
  {
    what: "a formula in a blank",
    kind: StockKind.cloze,
    fields: ["If {{c1::[inline]a&lt;b[/inline]}}, then [inline]b&gt;a[/inline]", ""],
    front: "If [a<b], then b>a",
    back: "",
  },
  {
    what: "a blank to type into",
    kind: StockKind.typeToCompare,
    fields: ["go, {{c1::went}}", ""],
    front: "go, [went]",
    back: "",
  },
  {
    what: "a card whose blank was deleted",
    kind: StockKind.cloze,
    ord: 4,
    fields: ["{{c1::Paris}} is in {{c2::France}}", ""],
    front: "[Paris] is in [France]",
    back: "",
  },
  {
    what: "the words beside a masked picture",
    kind: StockKind.imageOcclusion,
    fields: [
      '<img src="a.png">',
      "{{c1::image-occlusion:rect:left=.1:top=.1:width=.1:height=.1}}",
      "Flower",
      "",
      "",
    ],
    front: "Flower",
    back: "",
  },
  {
    what: "a choice with its right answer",
    kind: StockKind.choice,
    fields: ["The largest planet?", "A. Mars<br>B. Jupiter", "B", "It is a giant."],
    front: "The largest planet? A. Mars B. Jupiter",
    back: "Correct answer: B · It is a giant.",
  },
  { what: "a note without words", fields: ['<img src="a.png">', ""], front: "", back: "" },
])("summarizes $what", ({ kind = StockKind.basic, ord, fields, front, back }) => {
  expect(summaryOf(kind, fields, ord)).toMatchObject({ front, back });
});

it.each([
  { fields: ["[sound:a.MP4]", ""], kinds: ["video"] },
  { fields: ["[sound:a.mp3]", '<img src="b.png">'], kinds: ["image", "audio"] },
  { fields: ["[anki:tts lang=en_US]hello[/anki:tts]", "$$x$$"], kinds: ["tts", "latex"] },
  { fields: ["a", "b"], kinds: [] },
])("detects the kinds of content in $fields", ({ fields, kinds }) => {
  expect(summaryOf(StockKind.basic, fields).kinds).toEqual(kinds);
});
