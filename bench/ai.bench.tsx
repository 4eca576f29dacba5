import { flushSync } from "react-dom";
import { createRoot } from "react-dom/client";
import { AnswerText } from "../src/features/ai/AnswerText";
import type { PageBench } from "./bench";

const words =
  "记忆 **energy** plants turn the `light` of day into sugar and 氧气 while roots drink water".split(" ");
const say = (count: number, from: number) =>
  Array.from({ length: count }, (_, index) => words[(from + index) % words.length]).join(" ");

/** Everything that an answer may have, some 5,000 words of it. */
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

async function layOut(pieces: number): Promise<number> {
  const place = document.body.appendChild(document.createElement("div"));
  place.style.width = "360px";
  const root = createRoot(place);
  const start = performance.now();
  for (let piece = 1; piece <= pieces; piece += 1) {
    const text = answer.slice(0, Math.ceil((answer.length * piece) / pieces));
    flushSync(() => root.render(<AnswerText>{text}</AnswerText>));
    place.getBoundingClientRect();
  }
  const time = performance.now() - start;
  root.unmount();
  place.remove();
  await new Promise((resolve) => setTimeout(resolve));
  return time;
}

export const aiBenches: readonly PageBench[] = [
  {
    name: "ai: an answer of 5,000 words in 500 pieces, next to the whole at once",
    app: () => layOut(500),
    floor: () => layOut(1),
    rounds: 11,
  },
];
