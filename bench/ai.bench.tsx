/*
 * Measures how long the page is busy while a long answer streams in, against rendering the whole
 * text at once. Both sides call layOut with the same answer: it cuts the text into pieces, moves a
 * simulated clock on for each and lets the throttle decide which of them are rendered. With one
 * piece the loop is skipped, so the floor is the final render alone.
 */
import { flushSync } from "react-dom";
import { createRoot } from "react-dom/client";
import { throttle } from "../src/core/text/throttle";
import { AnswerText } from "../src/features/ai/AnswerText";
import { textPace } from "../src/features/ai/askAi";
import type { PageBench } from "./bench";

const words =
  "Plants turn the **light** of day into sugar and 氧气 while their roots drink water from the ground below, so 光合作用 feeds nearly all that lives; every `leaf` is a small factory which opens in the morning".split(
    " ",
  );
const say = (count: number, from: number) =>
  Array.from({ length: count }, (_, index) => words[(from + index) % words.length]).join(" ");

/** An answer of about 5,000 words, with every kind of formatting. */
const answer = Array.from({ length: 23 }, (_, part) =>
  [
    `## Part ${part + 1}`,
    `${say(70, part)}.`,
    `${say(50, part + 3)}, $E = mc^{${part}}$, ${say(20, part)}.`,
    [12, 14, 9].map((count) => `- ${say(count, part)}`).join("\n"),
    ["| a | b |", "|---|---|", ...[1, 2, 3].map((row) => `| ${say(6, row)} | ${part * row} |`)].join("\n"),
    `$$\n\\frac{a + ${part}}{b}\n$$`,
  ].join("\n\n"),
).join("\n\n");

/** The fastest services write 500 words a second. */
const msForPiece = 20;

/** Returns how many milliseconds the page is busy, from the first piece to the last layout. */
async function layOut(pieces: number): Promise<number> {
  const place = document.body.appendChild(document.createElement("div"));
  place.style.width = "360px";
  const root = createRoot(place);
  const show = (text: string) => {
    // flushSync renders within the call and reading the rectangle forces the layout, so the
    // measured time contains both.
    flushSync(() => root.render(<AnswerText>{text}</AnswerText>));
    place.getBoundingClientRect();
  };
  let streamed = 0;
  // The throttle reads the simulated clock, so 499 pieces move it on by 9,980 ms without any
  // waiting.
  const shown = throttle(show, { ms: textPace, now: () => streamed });
  const start = performance.now();
  for (let piece = 1; piece < pieces; piece += 1) {
    streamed += msForPiece;
    // Passes the whole text so far, not just the new piece: piece 250 of 500 shows the first half.
    shown.next(answer.slice(0, Math.ceil((answer.length * piece) / pieces)));
  }
  shown.stop();
  show(answer);
  const time = performance.now() - start;
  root.unmount();
  place.remove();
  // Gives tasks that are still queued a turn before the next run, outside the measured time.
  await new Promise((resolve) => setTimeout(resolve));
  return time;
}

export const aiBenches: readonly PageBench[] = [
  {
    name: "ai: an answer of 5,000 words in 500 pieces, compared with all at once",
    app: () => layOut(500),
    floor: () => layOut(1),
    rounds: 11,
  },
];
