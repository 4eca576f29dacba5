/*
 * Measures how fast card templates become HTML for both sides. The floor only parses the HTML that
 * the same cards produce.
 */
import { parseHtml } from "../src/core/text/html";
import { galleryCards } from "../src/dev/galleryCards";
import { sampleToRender } from "../src/dev/sampleCards";
import { type CardToRender, renderCardSides } from "../src/features/render/renderCardSides";
import type { Bench } from "./bench";

const kinds = galleryCards.filter((card) => !card.id.startsWith("hostile"));

/** All kinds of cards in turn, each with a text of its own. */
const cards = Array.from({ length: 1000 }, (_, index): CardToRender => {
  const sample = kinds[index % kinds.length]!;
  const flds = sample.flds.map((text, at) => (at === 0 ? `${text} ${index}` : text));
  return sampleToRender({ ...sample, flds });
});

let sides: string[] | undefined;

export const renderingBenches: readonly Bench[] = [
  {
    name: "cards: rendering both sides of 1,000 cards",
    app: async () => {
      for (const card of cards) renderCardSides(card);
    },
    // Only the HTML parser, once for each side.
    floor: () => {
      // Rendered in the first floor round and then kept. That one slower round does not move the
      // median of 21.
      sides ??= cards.map(renderCardSides).flatMap((card) => [card.questionHtml, card.answerHtml]);
      for (const html of sides) parseHtml(html);
    },
    // With 500 ms for the app and 100 ms for the floor, this reports 2,000 cards a second and 20
    // %.
    steps: ({ app, floor }) => [
      `${Math.round(cards.length / (app / 1000)).toLocaleString("en")} cards a second`,
      `the HTML parser alone would need ${Math.round((100 * floor) / app)} % of that time`,
    ],
    rounds: 21,
  },
];
