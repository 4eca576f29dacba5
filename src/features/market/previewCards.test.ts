import * as v from "valibot";
import { expect, it } from "vitest";
import { deckContent } from "../../core/net/contract/market";
import { buildPreviewItems } from "./previewCards";

const card = (note_id: number, flds: string[]) => ({ note_id, card_id: note_id, notetype_id: 7, flds });

const content = v.parse(deckContent, {
  total: 2,
  media_base_url: "https://market.test/uploads/3",
  notetypes: [
    {
      id: 7,
      name: "Words",
      css: "@font-face { font-family: Hand; src: url(_hand.ttf) }",
      fields: [
        { ord: 1, name: "Back" },
        { ord: 0, name: "Front" },
      ],
      templates: [
        { ord: 0, name: "Card 1", qfmt: "<img src=_logo.png>{{Front}}", afmt: '<img src="{{Back}}">' },
      ],
    },
  ],
  items: [
    card(1, ["<img src='C# \"A\".png'>", "[sound:a&b.mp3] [sound:c&amp;d.mp3]"]),
    card(1, ['<img src="https://other.test/x.png"> {{c1::x}}', "b"]),
    card(1, ['<img src="my%20lake.png?v=2">', "[sound:lake [2].mp3]"]),
    card(1, ["Who is it?", "Ann &amp; Bo.png"]),
  ],
});

it("gives each preview card an id that no other card has, not even in the collection", () => {
  const items = buildPreviewItems(content, 20);
  expect(items.map((item) => item.card.id)).toEqual([-21, -22, -23, -24]);
  expect(items[0]!.notetype.flds.map(({ name }) => name)).toEqual(["Front", "Back"]);
});

it("finds their media on the server, whatever the names of the files", () => {
  const [first, second, third, fourth] = buildPreviewItems(content, 0);
  expect(first!.note.flds).toEqual([
    '<img src="https://market.test/uploads/3/C%23%20%22A%22.png">',
    "[sound:https://market.test/uploads/3/a%26b.mp3] [sound:https://market.test/uploads/3/c%26d.mp3]",
  ]);
  expect(second!.note.flds[0]).toBe('<img src="https://other.test/x.png"> {{c1::x}}');
  expect(third!.note.flds).toEqual([
    '<img src="https://market.test/uploads/3/my%20lake.png">',
    "[sound:https://market.test/uploads/3/lake%20%5B2%5D.mp3]",
  ]);
  expect(third!.notetype.tmpls[0]!.qfmt).toBe('<img src="https://market.test/uploads/3/_logo.png">{{Front}}');
  expect(fourth!.notetype.tmpls[0]!.afmt).toBe(
    '<img src="https://market.test/uploads/3/Ann%20%26%20Bo.png">',
  );
  expect(fourth!.notetype.css).toContain('url("https://market.test/uploads/3/_hand.ttf")');
  expect(fourth!.note.flds[1]).toBe("Ann &amp; Bo.png");
});
